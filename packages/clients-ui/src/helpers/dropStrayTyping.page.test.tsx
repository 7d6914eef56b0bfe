/*
 * Sends made-up key presses to what is mounted, and tells by whether their default was prevented
 * which of them dropStrayTyping lets through. The table swaps the message field for another one
 * between two rounds of keys; the last test keeps the field and turns to a button instead. Each
 * press carries a time of its own, so the limit of 1000 ms is tested without waiting.
 */
import type { ReactElement } from 'react';
import { expect, onTestFinished, test } from 'vitest';

import { DialpadField } from '../fields';
import { mount } from '../testing';
import { dropStrayTyping } from './dropStrayTyping';

/** Presses the keys 200 ms apart, and gives those that do something. */
function type(keys: string[], start: number, target: Element = document.querySelector('input')!): string[] {
  return keys.filter((key, index) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    // An event's own timeStamp is read-only, so a property on the event itself has to cover it.
    Object.defineProperty(event, 'timeStamp', { value: start + index * 200 });
    return target.dispatchEvent(event);
  });
}

const dialField = <DialpadField />;

test.each<[when: string, next: ReactElement, before: string[], pause: number, taken: string[]]>([
  ['typing goes on', dialField, ['t', 'h'], 200, []],
  ['a mistake has just been taken back', dialField, ['t', 'Backspace'], 200, []],
  ['a word was being composed', dialField, ['Process', 'Process'], 200, []],
  ['it is no dial field', <input key="next" />, ['t', 'h'], 200, ['x', '1', 'Enter']],
  ['somebody has stopped', dialField, ['t', 'h'], 1200, ['x', '1', 'Enter']],
  ['their own Enter has led there', dialField, ['h', 'Enter'], 200, ['x', '1', 'Enter']],
])(
  'of what is typed after a field has gone, the next one gets only what is meant for it: %s',
  (_, next, before, pause, taken) => {
    onTestFinished(dropStrayTyping());
    const { update } = mount(<input key="message" />);
    expect(type(before, 5000)).toEqual(before);
    update(next);
    // Both keys before end at 5200, so a pause of 200 leaves the first key here within the limit,
    // and 1200 leaves it beyond.
    expect(type(['x', '1', 'Enter'], 5200 + pause)).toEqual(taken);
  },
);

test('what is typed on does nothing in what has taken the focus by itself, as an incoming call does', () => {
  onTestFinished(dropStrayTyping());
  mount(
    <>
      <input />
      <button />
    </>,
  );
  expect(type(['h'], 5000)).toEqual(['h']);
  const call = document.querySelector('button')!;
  expect(type([' ', 'Enter'], 5200, call)).toEqual([]);
  // A dropped press counts as the last one too: Enter was dropped at 5400, and 6500 is 1100 ms
  // after that.
  expect(type(['Enter'], 6500, call)).toEqual(['Enter']);
});
