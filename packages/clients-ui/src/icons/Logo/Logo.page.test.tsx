/*
 * Mounts Logo with data URLs in place of files and checks which markup reaches the page: the
 * cleaned custom logo or the built-in one.
 */
import { expect, test } from 'vitest';

import { mount } from '../../testing';
import { Logo } from './Logo';

const builtIn = '<svg data-kind="built-in"></svg>';
const toUrl = (svg: string) => `data:image/svg+xml,${encodeURIComponent(svg)}`;

test('a custom logo loses whatever could run', async () => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" onload="alert(1)"><script>alert(2)</script>
    <a href="javascript:alert(3)"><path class="mark" d="M0 0h8v8z" onclick="alert(4)"/></a></svg>`;
  const { container } = mount(<Logo customLogoPath={toUrl(svg)} svgLogo={builtIn} />);
  expect(container.innerHTML).toBe('');
  // The harmless path must survive. Without this wait the next check would pass on a container
  // that is still empty.
  await expect.poll(() => container.querySelector('svg path.mark')).not.toBeNull();
  expect(container.innerHTML).not.toMatch(/alert|script/);
});

// The empty file loads without an error and gives an empty string, while the other two cases
// reject; all three end at the built-in logo.
test.each([
  ['no path', undefined],
  ['an empty file', toUrl('')],
  ['a file that cannot be loaded', 'data:nothing'],
])('%s gives the built-in logo', async (_case, customLogoPath) => {
  const { container } = mount(<Logo customLogoPath={customLogoPath} svgLogo={builtIn} />);
  await expect.poll(() => container.querySelector('[data-kind="built-in"]')).not.toBeNull();
});
