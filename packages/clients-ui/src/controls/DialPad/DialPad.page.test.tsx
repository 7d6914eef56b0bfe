/*
 * Presses two keys whose tones only write to a list, and checks the order of starts, reports and
 * stops. Both kinds of key run through it, since they have to keep the same rule.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { ExtendedDialPadItem } from '../ExtendedDialPad/ExtendedDialPad';
import { DialPadKey } from './DialPad';

test.each([DialPadKey, ExtendedDialPadItem])(
  'a key cuts only its own tone, at the latest at its end (%o)',
  async (Key) => {
    const heard: string[] = [];
    const createTone = (key: string) => () => {
      heard.push(`start ${key}`);
      return { stop: () => heard.push(`stop ${key}`) };
    };
    const { unmount } = mount(
      ['1', '2'].map((key) => (
        <Key key={key} value={key} playFunction={createTone(key)} onClick={(value) => heard.push(value)}>
          {key}
        </Key>
      )),
    );
    const one = page.getByRole('button', { name: '1' });
    await one.click();
    await page.getByRole('button', { name: '2' }).click();
    await one.click();
    // Pressing 2 leaves the tone of 1 running; only the second press of 1 stops it, just before
    // its new start. The splice also empties the list, so what follows holds the stops at
    // unmounting alone.
    expect(heard.splice(0)).toEqual(['start 1', '1', 'start 2', '2', 'stop 1', 'start 1', '1']);
    unmount();
    expect(heard).toEqual(['stop 1', 'stop 2']);
  },
);
