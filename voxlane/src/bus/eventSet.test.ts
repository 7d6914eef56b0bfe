/*
 * Fixes the rules of `EventSet` that listeners rely on: order, changes during an event, races,
 * throws and the closed list of names. Events are triggered on the set while most listeners
 * subscribe through an `EventsFacade`, so both are tried together.
 */
import { expect, test } from 'vitest';

import { CONNECTOR_EVENT_NAMES } from './connectorEvents';
import { EventSet } from './eventSet';
import { EventsFacade } from './eventsFacade';

type Events = { ring: number; ended: string };

function createSource() {
  const heard: unknown[] = [];
  const events = new EventSet<Events>(['ring', 'ended']);
  return { events, source: new EventsFacade(events), heard };
}

test('listeners run in order; who is removed meanwhile is silent, and who is added waits for the next event', () => {
  const { events, source, heard } = createSource();
  const late = () => heard.push('late');
  source.once('ring', (count) => {
    heard.push(count);
    // `removed` is declared further down, which works because this listener runs only with the
    // first trigger.
    source.off('ring', removed);
    source.on('ring', late);
  });
  const removed = () => heard.push('removed');
  source.on('ring', removed);
  source.on('ring', () => heard.push('last'));
  events.trigger('ring', 1);
  expect(heard).toEqual([1, 'last']);
  // The `once` listener is gone by now, and 'late' comes last because it subscribed during the
  // first event.
  events.trigger('ring', 2);
  expect(heard.slice(2)).toEqual(['last', 'late']);
});

test('the first event of a race ends it, and another object with the same events hears the same', async () => {
  const { events, source, heard } = createSource();
  new EventsFacade(events).onceRace(['ring', 'ended'], (payload, name) => heard.push([name, payload]));
  // Asked before the trigger, since an event isn't kept for those who come later.
  const next = source.wait('ended');
  events.trigger('ended', 'busy');
  events.trigger('ring', 1);
  expect([heard, await next]).toEqual([[['ended', 'busy']], 'busy']);
});

test('a throw reaches whoever told the event, and the later listeners hear nothing', () => {
  const { events, source, heard } = createSource();
  source.on('ring', () => {
    throw new Error('broken listener');
  });
  source.on('ring', () => heard.push('later'));
  expect(() => events.trigger('ring', 1)).toThrow('broken listener');
  expect(heard).toEqual([]);
});

test('the list of names is closed', () => {
  const { source } = createSource();
  expect(() => source.on('fly' as 'ring', () => {})).toThrow('Event fly not supported');
  expect(() => new EventSet<Events>(['ring', 'ended', 'ring'])).toThrow('Event names must be unique: ring');
  // Pins the number of distinct names, so adding or removing an event means changing it here.
  expect(new Set(CONNECTOR_EVENT_NAMES).size).toBe(130);
});
