/*
 * Checks in a real browser which parts of a typed text `LinkDetector` turns into links.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { LinkDetector } from './LinkDetector';

test('addresses in a typed text become links, and nothing else does', async () => {
  const text = 'See conf.example.org/c/12\nor <b>ask</b> ann@example.org (javascript:alert(1))';
  // With `email` set to false the mail address has to stay plain text.
  const { container } = mount(
    <LinkDetector options={{ nl2br: true, validate: { email: false } }}>{text}</LinkDetector>,
  );
  await expect.element(page.getByRole('link')).toHaveAttribute('href', 'http://conf.example.org/c/12');
  // One match in total means one link and no `b` element: the typed tags stayed text.
  expect(container.querySelectorAll('a, b')).toHaveLength(1);
  // `innerText` gives a line break back as a newline, so this also covers `nl2br`.
  expect(container.innerText).toBe(text);
});
