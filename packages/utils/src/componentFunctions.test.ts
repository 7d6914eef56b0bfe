/*
 * Checks how properties become class modifiers and which events reach a callback.
 */
import { expect, test, vi } from 'vitest';

import { resolveEventHandler, resolveGetBemMods } from './index';

test('the listed properties become modifiers', () => {
  const getModifiers = resolveGetBemMods({
    settings: ['isActive', 'sizeXL', 'topSize', 'theme.Dark'],
    values: ['size', 'label', 'topSize'],
  });
  const modifiers = getModifiers({ isActive: 0, size: 's', topSize: 'big' });
  // Entries show the order too: `topSize` is in both lists, so its value overwrites the switch but
  // stays in third place.
  expect(Object.entries(modifiers)).toEqual([
    ['is-active', false],
    ['size-xl', false],
    ['top-size', 'big'],
    ['theme-dark', false],
    ['size', 's'],
    ['label', undefined],
  ]);
});

test('a callback hears only events that carry something', () => {
  const onChange = vi.fn();
  const listener = resolveEventHandler((event: { text?: string }) => event.text)(onChange);
  listener({});
  // An empty text still counts: only null and undefined are held back.
  listener({ text: '' });
  expect(onChange.mock.calls).toEqual([['']]);
});
