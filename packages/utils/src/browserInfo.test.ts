/*
 * Checks what is read from user agents: a table of samples for browser, system and device, then
 * the effect of the shell's bridge, then the comparison of versions. The table matches partially,
 * so a row names just the facts it cares about.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { getBrowserInfo, parseVersionString } from './index';

const LINUX_CHROME = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0.6099.71';

// Without this the `shellApi` stub would stay and keep `isChrome` true for later tests.
afterEach(() => vi.unstubAllGlobals());

test.each([
  [`${LINUX_CHROME} Safari/537.36`, { browserName: 'Chrome', isChrome: true, isLinux: true, isMobileDevice: false }],
  [
    `${LINUX_CHROME} Safari/537.36 Chromium GOST`,
    { browserName: 'Chromium-Gost', browserVersion: '120.0.6099.71', isChromiumGost: true, isChrome: false },
  ],
  [`${LINUX_CHROME} YaBrowser/24.1.0 Safari/537.36`, { isYandexBrowser: true, isChrome: false }],
  [
    'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.2 Safari/605.1.15',
    { isMacOS: true, isTouchMacOS: false, isSafari: true, browserVersionParsed: { major: 17, minor: 2 } },
  ],
  [
    'Mozilla/5.0 (iPhone; CPU iPhone OS 17_2 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.2 Mobile/15E148 Safari/604.1',
    { isIOS: true, isMacOS: false, isMobileSafari: true, isMobileDevice: true },
  ],
  [
    'Mozilla/5.0 (Linux; Android 10; HUAWEI ELE-L29) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0.0.0 Mobile Safari/537.36',
    { isAndroid: true, isLinux: false, isHuaweiMobile: true },
  ],
])('%s', (userAgent, facts) => expect(getBrowserInfo(userAgent)).toMatchObject(facts));

test('the shell counts as Chrome, the stand-in for its bridge does not', () => {
  vi.stubGlobal('shellApi', { isMocked: true });
  expect(getBrowserInfo('unknown').isChrome).toBe(false);
  // The agent is the same, so its parse is reused, but the bridge is looked up anew at each call.
  vi.stubGlobal('shellApi', {});
  expect(getBrowserInfo('unknown').isChrome).toBe(true);
});

test('versions compare part by part', () => {
  const { isVersionGreaterOrEqual, hasLessThanBrowserVersion, hasGreaterThanBrowserVersion } =
    getBrowserInfo(LINUX_CHROME);
  // Against 120.0.6099 the major part decides: 120 - 119 is above 0, so the larger minor and patch
  // don't count.
  const older = { major: 119, minor: 9, patch: 9999 };
  // Equal up to the patch, where 6099 - 6100 gives -1.
  const newer = { major: 120, minor: 0, patch: 6100 };
  expect([older, newer].map(isVersionGreaterOrEqual)).toEqual([true, false]);
  expect([older, newer].map(hasGreaterThanBrowserVersion)).toEqual([true, false]);
  expect([older, newer].map(hasLessThanBrowserVersion)).toEqual([false, true]);
  // Counted as 0.0.0 it would be older than 120; the unknown major makes the test false instead.
  expect(getBrowserInfo('unknown').hasLessThanBrowserVersion(newer)).toBe(false);
  expect([parseVersionString('120'), parseVersionString('1.2.3.4')]).toEqual([{}, { major: 1, minor: 2, patch: 3 }]);
});
