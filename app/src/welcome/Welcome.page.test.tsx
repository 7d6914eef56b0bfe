/*
 * Renders the page in a real browser with `fetch` replaced, and follows the status text from the
 * first check to a repeated one.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { ServerStatusStore, Welcome } from '.';

let root: Root | undefined;
afterEach(() => {
  root?.unmount();
  vi.restoreAllMocks();
});

function show(version: string, isInShell: boolean) {
  const container = document.createElement('div');
  document.body.append(container);
  root = createRoot(container);
  root.render(<Welcome version={version} isInShell={isInShell} server={new ServerStatusStore('conf.example')} />);
}

test('says which client it is and that its server answers', async () => {
  // Has to be in place before `show`, because the page asks as soon as it is mounted. A single
  // Response will do, as its body is read only once.
  const ask = vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json({ ip: '10.0.0.1' }));
  show('1.2.3', true);
  await expect.element(page.getByText('Version 1.2.3')).toBeVisible();
  await expect.element(page.getByRole('status')).toHaveTextContent('The server answers');
  expect(ask.mock.calls[0]?.[0]).toBe('https://conf.example/api/v1/address');
});

// The first makes `fetch` itself reject. The second arrives with status 200, but its HTML makes
// `json()` throw. Both end as "silent".
test.each([
  ['is out of reach', () => Promise.reject(new TypeError('Failed to fetch'))],
  ['is no conferencing server', () => Promise.resolve(new Response('<h1>Hello</h1>'))],
])('a server that %s can be asked again', async (_name, answer) => {
  const ask = vi.spyOn(globalThis, 'fetch').mockImplementationOnce(answer);
  show('', false);
  await expect.element(page.getByRole('status')).toHaveTextContent('The server does not answer');
  // The failing answer held for one call only, so this one serves the click.
  ask.mockResolvedValue(Response.json({ ip: '10.0.0.1' }));
  await page.getByRole('button', { name: 'Check again' }).click();
  await expect.element(page.getByRole('status')).toHaveTextContent('The server answers');
});
