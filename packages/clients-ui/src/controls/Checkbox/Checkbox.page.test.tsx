import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { Checkbox } from './Checkbox';

test('a tick stays on its colour while the pointer rests on it', async () => {
  mount(<Checkbox title="Chosen" checked />);
  const checkbox = page.getByRole('checkbox');
  const { backgroundColor: chosen } = getComputedStyle(checkbox.element().nextElementSibling!);
  await userEvent.hover(checkbox);
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  expect(getComputedStyle(checkbox.element().nextElementSibling!).backgroundColor).toBe(chosen);
});
