import { afterAll, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';

import { mount } from '../testing';

const root = document.documentElement;

async function preferScheme(value: 'dark' | 'light' | '') {
  const features = [{ name: 'prefers-color-scheme', value }];
  await cdp().send('Emulation.setEmulatedMedia', { features });
}

afterAll(async () => {
  delete root.dataset.theme;
  await preferScheme('');
});

test.each([
  ['dark', 'light', 'dark'],
  ['light', 'dark', 'light'],
  ['system', 'dark', 'dark'],
  ['system', 'light', 'light'],
  ['sepia', 'light', 'dark'],
] as const)('the theme "%s" on a %s desktop is %s, and a part of the page can differ', async (theme, scheme, shown) => {
  root.dataset.theme = theme;
  await preferScheme(scheme);
  const { container } = mount(
    ['light', 'dark'].map((colorScheme) => (
      <div key={colorScheme} style={{ colorScheme }}>
        <p style={{ background: 'var(--ui-sys-color-background)' }} />
      </div>
    )),
  );
  const [light, dark] = Array.from(container.querySelectorAll('p'), (part) => getComputedStyle(part).backgroundColor);
  expect(light).not.toBe(dark);
  expect(getComputedStyle(document.body).backgroundColor).toBe({ light, dark }[shown]);
});

test.each([
  ['😀', '\uFE0F'],
  ['1', '\uFE0E'],
  ['#', '\uFE0E'],
  ['©', '\uFE0E'],
  ['✔', '\uFE0E'],
])('of its two looks, %s has the usual one in every text', (character, selector) => {
  const { container } = mount(
    [character, character + selector].map((text) => (
      <span key={text} style={{ font: 'var(--ui-sys-font-body)' }}>
        {text.repeat(10)}
      </span>
    )),
  );
  const [plain, chosen] = Array.from(container.querySelectorAll('span'), (text) => text.getBoundingClientRect().width);
  expect(plain).toBeCloseTo(chosen!, 1);
});
