import { useState } from 'react';
import { expect, test } from 'vitest';
import { cdp, page } from 'vitest/browser';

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
      setValue(text.replaceAll(/['!]/g, ''));
    };
    return <AnyField value={value} onChange={change} />;
  }
  mount(<Owner />);
  const input = page.getByRole('textbox');
  await input.click();
  for (const text of ['ni', "ni'h", "ni'hao"]) {
    await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    await expect.element(input).toHaveValue(text);
  }
  await cdp().send('Input.insertText', { text: '你好!' });
  await expect.element(input).toHaveValue('你好');
  expect(heard).toEqual(['ni', "ni'h", "ni'hao", '你好!']);
});
