/*
 * Tests the text field in a browser, where validity, focus and computed styles are real. A wrapper
 * owns the value, because the field asks for changes instead of keeping them, and a button after
 * it is the next stop of Tab. The cases cover the field's own checks, the moment an error appears,
 * pasting, and the distances and frame that the styles give.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { Field, type FieldProps } from './Field';

function Example(props: FieldProps) {
  const [value, setValue] = useState(props.value ?? '');
  return (
    <>
      <Field label="Contact" {...props} value={value} onChange={setValue} />
      <button type="button">Next</button>
    </>
  );
}
const input = page.getByRole('textbox', { name: 'Contact' });

// '+7 (495' fails by its bracket, 12345 has too few digits and 12345678901234, with 14, one too
// many. '+7 495-123-45-67' has 11 digits and only permitted separators. 'ann@example' lacks an
// ending after a dot, and 'museum' is longer than the four letters allowed there.
test.each([
  ['tel', '+7 (495', false],
  ['tel', '12345', false],
  ['tel', '+7 495-123-45-67', true],
  ['tel', '12345678901234', false],
  ['email', 'ann.lee@conf-1.example.org', true],
  ['email', 'ann@example', false],
  ['email', 'ann@example.museum', false],
])('%s "%s" is valid: %s', async (type, text, isValid) => {
  mount(<Example type={type} helperText="Wrong" />);
  await input.fill(text);
  // This is the browser's verdict on the input; the message below shows what the field made of it.
  expect(input.element().matches(':invalid')).toBe(!isValid);
  const message = expect.element(page.getByText('Wrong'));
  await (isValid ? message.not.toBeInTheDocument() : message.toBeVisible());
});

test('what is wrong shows in the place of the label, at the earliest when the field was left', async () => {
  // `invalid` is set from the start, so only `showErrorsOnlyAfterBlur` keeps the text back.
  mount(<Example required helperText="Enter a name" showErrorsOnlyAfterBlur invalid />);
  const message = page.getByText('Enter a name');
  await input.click();
  await expect.element(message).not.toBeInTheDocument();
  await userEvent.tab();
  await expect.element(message).toBeVisible();
  // The drawn label is gone, but its text moves to `aria-label`, which is why the locator by the
  // name 'Contact' still finds the input.
  await expect.element(page.getByText('Contact')).not.toBeInTheDocument();
  await expect.element(input).toHaveAccessibleDescription('Enter a name');
});

test('a required field is silent until it was left empty', async () => {
  mount(<Example required helperText="Enter a name" />);
  const message = page.getByText('Enter a name');
  // The input is empty and required from the beginning, but the field doesn't check itself on
  // mounting.
  await expect.element(message).not.toBeInTheDocument();
  await input.click();
  await userEvent.tab();
  await expect.element(message).toBeVisible();
  await input.fill('Ann');
  await expect.element(message).not.toBeInTheDocument();
});

test('pasted text is turned into what the owner wants, in the place of the selection', async () => {
  const onPaste = vi.fn((text: string) => text.replaceAll(' ', ''));
  mount(<Example value="12--56" onPaste={onPaste} />);
  const element = input.element() as HTMLInputElement;
  element.focus();
  // Selects the two hyphens, so '3 4' arrives as 34 between 12 and 56.
  element.setSelectionRange(2, 4);
  const clipboardData = new DataTransfer();
  clipboardData.setData('text', '3 4');
  element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  await expect.element(input).toHaveValue('123456');
});

test('label, error and value of an outlined field keep their distance', async () => {
  const { container } = mount(<Example outlined invalid value="Ann" helperText="Nobody has this name" />);
  await expect.element(page.getByText('Nobody has this name')).toBeVisible();
  const label = page.getByText('Contact').element().getBoundingClientRect();
  const error = page.getByText('Nobody has this name').element().getBoundingClientRect();
  const field = container.querySelector('input')!;
  // The box of the input begins above its text, so the top padding is added to find where the
  // value starts.
  const valueTop = field.getBoundingClientRect().top + Number.parseFloat(getComputedStyle(field).paddingTop);
  expect(error.top - label.bottom).toBeGreaterThanOrEqual(2);
  expect(valueTop - error.bottom).toBeGreaterThanOrEqual(2);
});

test('a frame shows where the keyboard is, also in a field without a line', async () => {
  const { container } = mount(<Example withoutLine />);
  const isFramed = () => {
    // `rgba(0, 0, 0, 0)` is how computed styles report a transparent colour: a border that has its
    // width but can't be seen is no frame.
    const { borderTopWidth, borderTopColor } = getComputedStyle(container.querySelector('.field-underline')!);
    return borderTopWidth === '2px' && borderTopColor !== 'rgba(0, 0, 0, 0)';
  };
  expect(isFramed()).toBe(false);
  await userEvent.tab();
  await expect.element(input).toHaveFocus();
  // Polled, since the style may follow the focus a little later.
  await expect.poll(isFramed).toBe(true);
});
