import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../testing';
import { pressOnce } from './pressOnce';

function Recorder() {
  const [presses, setPresses] = useState(0);
  return <button onClick={() => setPresses(presses + 1)}>{`Pressed ${presses} times`}</button>;
}

test('a held Enter presses a button once, and the next Enter presses it again', async () => {
  onTestFinished(pressOnce());
  mount(<Recorder />);
  await userEvent.tab();
  await userEvent.keyboard('{Enter>3/}');
  await expect.element(page.getByRole('button')).toHaveTextContent('Pressed 1 times');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button')).toHaveTextContent('Pressed 2 times');
});
