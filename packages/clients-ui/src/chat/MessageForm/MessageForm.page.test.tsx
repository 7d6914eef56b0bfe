/*
 * Types into a MessageForm whose text is held by a small stateful owner, then checks what is sent,
 * how often, and where the focus ends up.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { MessageForm, type MessageFormProps } from './MessageForm';

function Form({ onSend }: { onSend: (text: string) => void } & Omit<MessageFormProps, 'onSend'>) {
  const [text, setText] = useState('');
  return <MessageForm value={text} placeholder="Message" onChange={setText} onSend={() => onSend(text)} />;
}

test('Enter, held or not, and the button send once and keep the focus, Shift+Enter begins a line', async () => {
  const onSend = vi.fn();
  mount(<Form onSend={onSend} />);
  const input = page.getByPlaceholder('Message');
  await input.click();
  // Enter held for three keydowns sends once, since the repeated ones are swallowed. Shift+Enter
  // leaves its line break to the textarea.
  await userEvent.keyboard('One{Shift>}{Enter}{/Shift}two{Enter>3/}');
  expect(onSend.mock.calls).toEqual([['One\ntwo']]);
  await page.getByRole('button').click();
  expect(onSend).toHaveBeenCalledTimes(2);
  await expect.element(input).toHaveFocus();
  // Sending doesn't clear the text: that is left to the owner, and this one keeps it.
  await expect.element(input).toHaveValue('One\ntwo');
});
