/** A browser's version, as far as it is known. */
export type BrowserVersion = { major?: number; minor?: number; patch?: number };
export type FullBrowserVersion = Required<BrowserVersion>;

/** A text without a point gives no numbers. */
export function parseVersionString(text = ''): BrowserVersion {
  const parts = text.split('.');
  if (parts.length < 2) return {};
  const [major, minor, patch] = parts.map((part) => {
    const number = Number.parseInt(part, 10);
    return Number.isNaN(number) ? undefined : number;
  });
  return { major, minor, patch };
}

/** Above 0 when `parsed` is the newer one. What is missing in it counts as 0. */
function compareVersions({ major = 0, minor = 0, patch = 0 }: BrowserVersion, target: FullBrowserVersion): number {
  return major - target.major || minor - target.minor || patch - target.patch;
}

export function isVersionGreaterOrEqual(parsed: BrowserVersion, target: FullBrowserVersion): boolean {
  return compareVersions(parsed, target) >= 0;
}

/** Tests whether `parsed` is older than a version. A browser of an unknown version isn't taken for an old one. */
export const hasLessThanVersion =
  (parsed: BrowserVersion) =>
  (target: FullBrowserVersion): boolean =>
    parsed.major !== undefined && compareVersions(parsed, target) < 0;

export const hasLessThanOrEqualVersion =
  (parsed: BrowserVersion) =>
  (target: FullBrowserVersion): boolean =>
    parsed.major !== undefined && compareVersions(parsed, target) <= 0;

/** Tests that all read "the browser's version is … `target`". */
export function resolveVersionTests(parsed: BrowserVersion) {
  return {
    hasEqualBrowserVersion: (target: FullBrowserVersion) => compareVersions(parsed, target) === 0,
    hasGreaterThanBrowserVersion: (target: FullBrowserVersion) => compareVersions(parsed, target) > 0,
    hasGreaterThanOrEqualBrowserVersion: (target: FullBrowserVersion) => isVersionGreaterOrEqual(parsed, target),
    hasLessThanBrowserVersion: hasLessThanVersion(parsed),
    hasLessThanOrEqualBrowserVersion: hasLessThanOrEqualVersion(parsed),
    isVersionGreaterOrEqual: (target: FullBrowserVersion) => isVersionGreaterOrEqual(parsed, target),
  };
}
