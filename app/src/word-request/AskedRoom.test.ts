/*
 * Checks that one request allows one answer, whatever the case of the room's name.
 */
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';

import { AskedRoom } from './AskedRoom';

test('an answer is awaited from the room in which one has asked, until one leaves it', () => {
  const place = observable.box<string | undefined>('hall');
  const asked = new AskedRoom();
  onTestFinished(asked.follow(() => place.get()));
  asked.set('hall');
  expect([asked.take('3003'), asked.take('Hall')]).toEqual([false, true]);
  asked.set('hall');
  // Coming back doesn't revive the request: leaving has already cleared it.
  for (const room of [undefined, 'hall']) runInAction(() => place.set(room));
  expect(asked.take('Hall')).toBe(false);
});
