import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { MessageForm } from '../chat/MessageForm/MessageForm';
import { mount } from '../testing';
import { Field } from './Field/Field';

// Without it the browser writes what is typed, a PIN say, into its session files.
test.each([
  ['a field', <Field key="field" label="PIN" />],
  ['a message', <MessageForm key="message" />],
])('%s is not remembered by the browser', async (_name, field) => {
  mount(field);
  await expect.element(page.getByRole('textbox')).toHaveAttribute('autocomplete', 'off');
});
