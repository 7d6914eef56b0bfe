/*
 * Compares the two address checks side by side, for a page from the web and for one from a file.
 */
import { expect, test } from 'vitest';

import { isAllowedNavigationURL, isTrustedOrigin } from './ownAddresses';

const WEB = 'https://client.example/index.html';
const FILE = 'file:///opt/client/page/index.html';

// The URL parser resolves `%2e%2e` as "..", so that address leaves the page's folder. `/pages/`
// fails too, because the folder is compared with its closing slash.
test.each([
  [WEB, 'https://client.example/other?x=1', true, true],
  [WEB, 'https://client.example.org/', false, false],
  [WEB, 'http://client.example/', false, false],
  [WEB, 'no address', false, false],
  [FILE, 'file:///opt/client/page/deeper/a.html', true, true],
  [FILE, 'file:///opt/client/page/%2e%2e/main.mjs', false, true],
  [FILE, 'file:///opt/client/pages/a.html', false, true],
  [FILE, WEB, false, false],
])('a page at %s and the address %s', (startUrl, url, isAllowed, isTrusted) => {
  expect([isAllowedNavigationURL(url, startUrl), isTrustedOrigin(url, startUrl)]).toEqual([isAllowed, isTrusted]);
});
