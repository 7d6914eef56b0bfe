import { type FullBrowserVersion, getBrowserInfo } from '@pelora/utils';

/** What the connector wants to know of the browser. */
export function createUaParser(userAgent = globalThis.navigator?.userAgent ?? '') {
  const info = getBrowserInfo(userAgent);
  const { browserVersionParsed, hasLessThanBrowserVersion, hasLessThanOrEqualBrowserVersion } = info;
  const isFullyKnown = browserVersionParsed.minor !== undefined && browserVersionParsed.patch !== undefined;
  return {
    browserVersionParsed,
    /** True when `version` is greater than the browser's, which has to be known to its patch. */
    hasGreaterThanBrowserVersion: (version: FullBrowserVersion) => isFullyKnown && hasLessThanBrowserVersion(version),
    /** True when the browser is as old as `version`, or older. */
    hasLessOrEqualBrowserVersion: hasLessThanOrEqualBrowserVersion,
    isMobileDevice: info.isMobileDevice,
    isChrome: info.isChrome,
    isFirefox: info.isFirefox,
    isYandexBrowser: info.isYandexBrowser,
    isSafari: info.isSafari,
    isOpera: info.isOpera,
    isWindows: info.isWindows,
  };
}

/** The browser doesn't change while the page lives. */
export const browserFacts = createUaParser();
