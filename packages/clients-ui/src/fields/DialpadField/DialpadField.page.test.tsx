/*
 * Tests the dial field with real focus, selection and events of the browser. The field only shows
 * the value it is given, so a wrapper stores each change, and a button on either side gives the
 * focus somewhere to go. The cases cover pasting, replacing the first number, and accepting the
 * hint by key or click.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { DialpadField, type DialpadFieldProps } from './DialpadField';

const input = page.getByRole('textbox', { name: 'Number' });

/**
 * `value` is only the start. The spread comes before `value` and `onChange`, so the wrapper's own
 * state wins.
 */
function Example(props: DialpadFieldProps) {
  const [value, setValue] = useState(props.value ?? '');
  return (
    <>
      <button type="button">Before</button>
      <DialpadField placeholder="Number" {...props} value={value} onChange={setValue} />
      <button type="button">After</button>
    </>
  );
}

// In the first row 7900 goes in at the caret between 12 and 34. In the second it replaces 23. In
// the third no digit is left to insert, yet the selected 23 still goes, which leaves 14.
test.each([
  { from: 2, to: 2, pasted: '+7 (900)', expected: '12790034' },
  { from: 1, to: 3, pasted: '+7 (900)', expected: '179004' },
  { from: 1, to: 3, pasted: 'none', expected: '14' },
])('pasting $pasted over $from to $to gives $expected', async ({ from, to, pasted, expected }) => {
  mount(<Example value="1234" onPaste={(text) => text.replaceAll(/\D/g, '')} />);
  const element = input.element() as HTMLInputElement;
  element.focus();
  element.setSelectionRange(from, to);
  const clipboardData = new DataTransfer();
  clipboardData.setData('text', pasted);
  // A paste event made by a script inserts nothing by itself, so the new value can only come from
  // the field's handler.
  element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  await expect.element(input).toHaveValue(expected);
});

test('a field that takes the focus at first has its number replaced by what is typed', async () => {
  mount(<Example isInitialFocus value="1010" />);
  // The number is selected in a timeout after the focus, so the test waits for that before it
  // types.
  await vi.waitFor(() => expect((input.element() as HTMLInputElement).selectionStart).toBe(0));
  await userEvent.keyboard('11');
  await expect.element(input).toHaveValue('11');
});

test('a key that was pressed while the field was being drawn replaces the number, too', async () => {
  // A scripted keydown types nothing, so the text follows by a command, in the order of a real
  // key: the field first selects 1010 on keydown, then the 2 replaces it.
  const press = () => {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: '2', bubbles: true }));
    document.execCommand('insertText', false, '2');
  };
  // The microtask runs once the field listens for keys, but before its timeout.
  mount(<Example isInitialFocus value="1010" onFocus={() => queueMicrotask(press)} />);
  await expect.element(input).toHaveValue('2');
  // A second, late selection would let these keys wipe out the 2.
  await userEvent.keyboard('11');
  await expect.element(input).toHaveValue('211');
});

test('keys that accept the hint stay in the field, and Shift+Tab still leaves it', async () => {
  const onTab = vi.fn();
  const onEnd = vi.fn();
  mount(<Example isInitialFocus value="12" hint="34" onTab={onTab} onEnd={onEnd} />);
  await expect.element(input).toHaveFocus();
  await userEvent.keyboard('{Tab}{End}');
  expect([onTab.mock.calls.length, onEnd.mock.calls.length]).toEqual([1, 1]);
  await expect.element(input).toHaveFocus();

  // With Shift held the handlers are skipped, so the counts stay at one and Tab moves back to the
  // button before.
  await userEvent.keyboard('{Shift>}{End}{Tab}{/Shift}');
  expect([onTab.mock.calls.length, onEnd.mock.calls.length]).toEqual([1, 1]);
  await expect.element(page.getByRole('button', { name: 'Before' })).toHaveFocus();
});

test('a click on the hint accepts it, and typing goes on', async () => {
  const onClickHint = vi.fn();
  mount(<Example isInitialFocus value="12" hint="34" onClickHint={onClickHint} />);
  await page.getByRole('button', { name: '34' }).click();
  expect(onClickHint).toHaveBeenCalledOnce();
  // Pressing the mouse on the hint must not take the focus away, or the next keys would miss the
  // input.
  await expect.element(input).toHaveFocus();
});
