export type Version = readonly [major: number, minor: number, patch: number];

/** Of each part the leading digits count, so "2.43.0-rc1" is 2.43.0. A missing patch is 0; a lone number is no version. */
export function hasVersionAtLeast(text: unknown, lowest: Version): boolean {
  if (typeof text !== 'string') return false;
  const [major, minor, patch = '0'] = text.split('.');
  const version = [major, minor, patch].map((part) => Number.parseInt(part ?? '', 10));
  if (version.some(Number.isNaN)) return false;
  const difference = lowest.map((part, index) => version[index]! - part).find((value) => value !== 0);
  return difference === undefined || difference > 0;
}
