/*
 * Checks the tick's colour under the pointer, and that the gap between a control and its word can
 * be clicked, for checkboxes in both orders and a radio button. Both tests measure what is drawn,
 * so they depend on the real styles.
 */
import type { ReactElement } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { CheckboxField } from '../FormFieldRow/CheckboxField';
import { RadioField } from '../Radio/RadioField';
import { Checkbox } from './Checkbox';

test('a tick stays on its colour while the pointer rests on it', async () => {
  mount(<Checkbox title="Chosen" checked />);
  const checkbox = page.getByRole('checkbox');
  const { backgroundColor: chosen } = getComputedStyle(checkbox.element().nextElementSibling!);
  await userEvent.hover(checkbox);
  // The colour may change gradually on hover, and a comparison before the end could still see the
  // old one.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  expect(getComputedStyle(checkbox.element().nextElementSibling!).backgroundColor).toBe(chosen);
});

const onChange = vi.fn<(isChecked: boolean) => void>();

test.each<[string, () => ReactElement]>([
  ['a checkbox', () => <CheckboxField label="Sign in" onChange={onChange} />],
  ['a checkbox before its word', () => <CheckboxField type="reversed" label="Sign in" onChange={onChange} />],
  ['a small checkbox', () => <CheckboxField type="reversed" size="compact" label="Sign in" onChange={onChange} />],
  ['a radio button', () => <RadioField label="Sign in" onChange={onChange} />],
])('a click anywhere between %s and its word counts', (_, drawControl) => {
  mount(<div style={{ width: 'fit-content' }}>{drawControl()}</div>);
  // A range measures the word itself; the label's box may be wider and hide part of the gap.
  const word = document.createRange();
  word.selectNodeContents(page.getByText('Sign in').element());
  const input = document.querySelector('input')!;
  // Sorted by position, because the reversed checkbox has its box before the word.
  const [left, right] = [word, input.nextElementSibling!]
    .map((part) => part.getBoundingClientRect())
    .toSorted((one, other) => one.left - other.left);
  const y = left!.top + left!.height / 2;
  // Makes sure that the loop below has at least four points to try.
  expect(right!.left - left!.right).toBeGreaterThan(4);
  // With a left part ending at 60 and a right one starting at 70, the points are 61 to 69.
  for (let x = left!.right + 1; x < right!.left; x += 1) {
    onChange.mockClear();
    (document.elementFromPoint(x, y) as HTMLElement).click();
    expect(onChange, `${x - left!.right} px beside the left one`).toHaveBeenCalledOnce();
  }
});
