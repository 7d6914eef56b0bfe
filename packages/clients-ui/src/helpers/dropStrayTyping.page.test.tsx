import { expect, onTestFinished, test } from 'vitest';

import { mount } from '../testing';
import { dropStrayTyping } from './dropStrayTyping';

/** Presses the keys 200 ms apart, and gives those that do something. */
function type(keys: string[], start: number): string[] {
  return keys.filter((key, index) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    Object.defineProperty(event, 'timeStamp', { value: start + index * 200 });
    return document.querySelector('input')!.dispatchEvent(event);
  });
}

test.each<[when: string, before: string[], pause: number, taken: string[]]>([
  ['typing goes on', ['t', 'h'], 200, []],
  ['somebody has stopped', ['t', 'h'], 1200, ['x', '1', 'Enter']],
  ['their own Enter has led there', ['h', 'Enter'], 200, ['x', '1', 'Enter']],
])(
  'of what is typed after a field has gone, the next one gets only what is meant for it: %s',
  (_, before, pause, taken) => {
    onTestFinished(dropStrayTyping());
    const { update } = mount(<input key="message" />);
    expect(type(before, 5000)).toEqual(before);
    update(<input key="number" />);
    expect(type(['x', '1', 'Enter'], 5200 + pause)).toEqual(taken);
  },
);
