/*
 * Checks that a server which answers with status 200 but useless bodies neither blocks the page
 * nor gets asked in a tight loop. Each case signs in normally, then replaces the global `fetch`
 * and restarts, so the second start meets the strange answers.
 */
import { when } from 'mobx';
import { describe, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';

import { startQuietPage } from '../testing';

/** In ms. Longer than the first pause between two attempts. */
const WATCHED_TIME = 2500;
const LOGIN = ['/api/v1/address', '/api/v1/auth/jwt'];
const PROFILE = ['/api/v1/profile', '/api/v2/auth/self'];

/** The server's API answers with `body` and status 200, except at the paths `sound`. Gives how often each was asked. */
function answerStrangely(body: string, sound: string[]): Map<string, number> {
  const counts = new Map<string, number>();
  // Kept both for the requests let through and for putting it back after the test.
  const { fetch } = globalThis;
  onTestFinished(() => void (globalThis.fetch = fetch));
  globalThis.fetch = (input, init) => {
    // A relative address needs the page's own as a base, or `URL` throws.
    const { pathname } = new URL(input instanceof Request ? input.url : input, location.href);
    if (!pathname.startsWith('/api/') || sound.some((path) => pathname.startsWith(path))) return fetch(input, init);
    counts.set(pathname, (counts.get(pathname) ?? 0) + 1);
    return Promise.resolve(new Response(body, { headers: { 'content-type': 'application/json' } }));
  };
  return counts;
}

describe.each([
  { known: 'the login', sound: LOGIN },
  { known: 'the login and the profile', sound: [...LOGIN, ...PROFILE] },
])('a server that answers strangely to everything but $known', ({ sound }) => {
  test.each(['<html>Busy</html>', 'null', '{"data":{}}', '{"data":[null]}'])(
    'with %s leaves a page to work with, and gets no flood of requests',
    async (body) => {
      const first = await startQuietPage({ signedInAs: 'anna' });
      const counts = answerStrangely(body, sound);
      const { root, show } = await first.restart();
      show();
      await when(() => root.appState.isLoaded);
      await new Promise((resolve) => setTimeout(resolve, WATCHED_TIME));
      root.navigation.toDialpad();
      await expect.element(page.getByRole('textbox', { name: 'Number' })).toBeVisible();
      // More than 5 requests to one path within the watched time count as a flood. Filtering
      // instead of comparing numbers makes a failure show the paths concerned.
      expect([...counts].filter(([, count]) => count > 5)).toEqual([]);
    },
  );
});
