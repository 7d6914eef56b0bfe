/*
 * Pins down two promises of the emitter: an emit reaches those who listened when it began, and one
 * objection among several listeners is enough for a prevention.
 */
import { expect, test } from 'vitest';

import { Emitter, isPrevented } from './emitter';

test('a listener removed by another one still hears the event under way, and nothing after it', () => {
  const emitter = new Emitter<{ step: [number] }>();
  const heard: string[] = [];
  emitter.on('step', (value) => {
    // The emitter walks a copy of its listeners, so the removal on the next line first counts at
    // the second emit: "second 1" is heard, "second 2" is not.
    heard.push(`first ${value}`);
    removeSecond();
  });
  const removeSecond = emitter.on('step', (value) => heard.push(`second ${value}`));
  emitter.once('step', (value) => heard.push(`once ${value}`));
  emitter.emit('step', 1);
  emitter.emit('step', 2);
  expect(heard).toEqual(['first 1', 'second 1', 'once 1', 'first 2']);
});

test('one listener is enough to prevent what is about to happen', () => {
  const emitter = new Emitter<{ close: [{ prevent(): void }] }>();
  expect(isPrevented((request) => emitter.emit('close', request))).toBe(false);
  emitter.on('close', () => {});
  emitter.on('close', (request) => request.prevent());
  expect(isPrevented((request) => emitter.emit('close', request))).toBe(true);
});
