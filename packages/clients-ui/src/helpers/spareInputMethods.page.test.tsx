import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';

import { MessageForm } from '../chat/MessageForm/MessageForm';
import { mount } from '../testing';
import { spareInputMethods } from './spareInputMethods';

test('Enter that ends a word in Safari sends no message, and the next one does', async () => {
  onTestFinished(spareInputMethods());
  const onSend = vi.fn();
  function Form() {
    const [text, setText] = useState('');
    return <MessageForm value={text} placeholder="Message" onChange={setText} onSend={() => onSend(text)} />;
  }
  mount(<Form />);
  await page.getByPlaceholder('Message').click();
  await cdp().send('Input.insertText', { text: '你好' });
  const enter = { type: 'rawKeyDown', key: 'Enter', code: 'Enter' } as const;
  await cdp().send('Input.dispatchKeyEvent', { ...enter, windowsVirtualKeyCode: 229 });
  expect(onSend).not.toHaveBeenCalled();
  await cdp().send('Input.dispatchKeyEvent', { ...enter, windowsVirtualKeyCode: 13 });
  expect(onSend.mock.calls).toEqual([['你好']]);
});
