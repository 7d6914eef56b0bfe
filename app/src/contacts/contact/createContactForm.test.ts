/*
 * Tests the contact form without drawing it: a value is set on a field, the form is submitted, and
 * the field's error or the saved values are compared.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { type ContactFormValues, createContactForm } from './createContactForm';

test.each([
  ['nameField', '', 'fieldIsRequired'],
  ['nameField', 'n'.repeat(130), undefined],
  ['nameField', 'n'.repeat(131), 'contactNameIsTooLong'],
  ['nameField', ' Ann', 'contactNameShouldNotStartsWithSpace'],
  ['nameField', 'Ann ', 'contactNameShouldNotEndsWithSpace'],
  ['numberField', '  ', 'fieldIsRequired'],
  ['numberField', '1'.repeat(131), 'contactNumberIsTooLong'],
  ['emailField', ' a@b.museum ', undefined],
  ['emailField', 'a@b.c', 'emailIsNotValid'],
  ['emailField', 'a@b.c1', 'emailIsNotValid'],
] as const)('%s "%s" has the error %s', (name, value, error) => {
  // Name and number start out valid, so the one value set below decides the outcome.
  const form = createContactForm({ name: 'Ann', number: '1' });
  onTestFinished(() => form.destroy());
  const save = vi.fn<(values: ContactFormValues) => void>();
  form.state[name].setValue(value);
  form.submit(save);
  // Compared together, because an error must also keep `save` from being called: 0 calls with an
  // error, 1 without.
  expect([form.state[name].getError(), save.mock.calls.length]).toEqual([error, error ? 0 : 1]);
});

test('a number is saved without what its copy has brought along', () => {
  const form = createContactForm({ name: 'Ann' });
  onTestFinished(() => form.destroy());
  const save = vi.fn<(values: ContactFormValues) => void>();
  // The direction marks, the plain spaces and the no-break space must go, while "+" and "#" stay.
  form.state.numberField.setValue('\u202A+49 30\u00A012\u202C#4711 ');
  form.submit(save);
  expect(save).toHaveBeenCalledWith(expect.objectContaining({ number: '+493012#4711' }));
});
