/*
 * Turns a user agent into facts about browser, system and device, with tests against the browser's
 * version. The parsed browser name is corrected first, and flags and version follow from the
 * corrected pair. The last parse is kept, while the shell's bridge and the touch query are read at
 * every call, so two calls with one agent may differ.
 */
import { type IResult, UAParser } from 'ua-parser-js';

import { parseVersionString, resolveVersionTests } from './browserVersion';

type NamedVersion = { name?: string; version?: string };

/** The shell has put its bridge into the page, and not the page its own stand-in for it. */
export function isShellRuntime(): boolean {
  const { shellApi } = globalThis as { shellApi?: { isMocked?: boolean } };
  return shellApi !== undefined && !shellApi.isMocked;
}

/** Knows two browsers that the parser takes for others. */
export function resolveBrowserName(userAgent: string, { name, version }: NamedVersion): NamedVersion {
  // The version comes from the Chrome token: "Chrome/120.0.6099.71" gives "120.0.6099.71", and no
  // token gives `undefined`.
  if (userAgent.includes('Chromium GOST'))
    return { name: 'Chromium-Gost', version: /Chrome\/([\d.]+)/.exec(userAgent)?.[1] };
  return { name: userAgent.includes('Aurora') ? 'Aurora' : name, version };
}

/**
 * Names must match exactly, case included. Inside the shell `isChrome` holds whatever the name, so
 * it may be true beside another flag.
 */
export function getBrowserFlags(browserName: string | undefined) {
  return {
    isAurora: browserName === 'Aurora',
    isEdge: browserName === 'Edge',
    isYandexBrowser: browserName === 'Yandex',
    isSafari: browserName === 'Safari',
    isMobileSafari: browserName === 'Mobile Safari',
    isChrome: browserName === 'Chrome' || isShellRuntime(),
    isChromiumGost: browserName === 'Chromium-Gost',
    isFirefox: browserName === 'Firefox',
    isOpera: browserName === 'Opera',
  };
}

/**
 * Holds one entry, which another agent replaces. Callers with the same agent share the result
 * object and must not change it.
 */
let lastParsed: { userAgent: string; result: IResult } | undefined;

/** Takes milliseconds, and every dialog asks for it. */
function parseUserAgent(userAgent: string): IResult {
  if (lastParsed?.userAgent !== userAgent) lastParsed = { userAgent, result: new UAParser(userAgent).getResult() };
  return lastParsed.result;
}

/** What the user agent tells about browser, system and device. */
export function getBrowserInfo(userAgent = navigator.userAgent) {
  const { browser, device, os } = parseUserAgent(userAgent);
  const { name: browserName, version: browserVersion } = resolveBrowserName(userAgent, browser);
  const browserVersionParsed = parseVersionString(browserVersion);
  const systemName = os.name ?? '';
  const isMobileDevice = device.type === 'mobile';
  // Both "Mac OS" and "macOS" become "macos".
  const isMacOS = systemName.replaceAll(' ', '').toLowerCase() === 'macos';
  const isIOS = systemName === 'iOS';
  // False where there is no `matchMedia`, as in Node.js.
  const hasTouchScreen = globalThis.matchMedia?.('(pointer: coarse)').matches ?? false;

  // The version tests hold the parsed version themselves, so they work when taken out of the
  // object.
  return {
    osVersion: os.version,
    browserVersion,
    browserVersionParsed,
    browserName,
    isLinuxMint: systemName === 'Mint',
    isMobileDevice,
    isTabletDevice: device.type === 'tablet',
    isMacOS,
    isIOS,
    isTouchMacOS: isMacOS && hasTouchScreen,
    isTouchIOS: isIOS && hasTouchScreen,
    isLinux: ['Linux', 'Ubuntu', 'CentOS', 'Mint'].includes(systemName),
    isWindows: systemName === 'Windows',
    isAndroid: systemName === 'Android',
    isHuaweiMobile: device.vendor === 'Huawei' && isMobileDevice,
    ...getBrowserFlags(browserName),
    ...resolveVersionTests(browserVersionParsed),
  };
}
