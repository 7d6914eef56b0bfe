/*
 * Checks in a real browser that a text field bears an owner who changes the text it reports. A
 * word being composed must stay as typed until it is finished, and the cursor must keep its place
 * when the owner's text differs from the typed one.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';

import { mount } from '../testing';
import { DialpadField } from './DialpadField/DialpadField';
import { Field } from './Field/Field';
import { FilterField } from './FilterField/FilterField';

test.each([
  ['Field', Field],
  ['FilterField', FilterField],
  ['DialpadField', DialpadField],
])('in a %s a word is composed undisturbed, whatever the owner makes of the text', async (_name, AnyField) => {
  const heard: string[] = [];
  function Owner() {
    const [value, setValue] = useState('');
    const change = (text: string) => {
      heard.push(text);
      // Drops signs that occur in the composition, so the owner's value differs from what the
      // input has to show.
      setValue(text.replaceAll(/['!]/g, ''));
    };
    return <AnyField value={value} onChange={change} />;
  }
  mount(<Owner />);
  const input = page.getByRole('textbox');
  await input.click();
  // At the second step the owner holds "nih" while the input must still read "ni'h".
  for (const text of ['ni', "ni'h", "ni'hao"]) {
    await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    await expect.element(input).toHaveValue(text);
  }
  // Ends the composition. Now the owner's text counts, and the exclamation mark goes.
  await cdp().send('Input.insertText', { text: '你好!' });
  await expect.element(input).toHaveValue('你好');
  expect(heard).toEqual(['ni', "ni'h", "ni'hao", '你好!']);
});

// In the first case "+" is dropped and 7 lands after the 1, giving 17234; a cursor thrown to the
// end would give 12347. In the second, 7 makes 1723 and 8 then makes 17823, cut to 1782.
test.each([
  { owner: 'drops a sign', make: (text: string) => text.replaceAll('+', ''), typed: '+7', expected: '17234' },
  { owner: 'cuts the end', make: (text: string) => text.slice(0, 4), typed: '78', expected: '1782' },
])('where the owner $owner, typing goes on at its place', async ({ make, typed, expected }) => {
  function Owner() {
    const [value, setValue] = useState('1234');
    return <Field value={value} onChange={(text) => setValue(make(text))} />;
  }
  mount(<Owner />);
  const input = page.getByRole('textbox');
  await input.click();
  // Puts the cursor after the 1, wherever the click has left it.
  (input.element() as HTMLInputElement).setSelectionRange(1, 1);
  await userEvent.keyboard(typed);
  await expect.element(input).toHaveValue(expected);
});
