/** A version by Semantic Versioning 2.0.0, without build metadata. */
export type SemanticVersion = { major: number; minor: number; revision: number; prerelease?: string[] };

/**
 * Numbers with a leading zero don't match, but `01` in a prerelease does, which
 * `mapToSemanticVersion` refuses afterwards.
 */
const VERSION = /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)(?:-([\da-z-]+(?:\.[\da-z-]+)*))?$/i;
const NUMERIC = /^\d+$/;

export function mapToSemanticVersion(text: string): SemanticVersion | undefined {
  const match = VERSION.exec(text);
  if (!match) return undefined;
  const version = { major: Number(match[1]), minor: Number(match[2]), revision: Number(match[3]) };
  const prerelease = match[4]?.split('.');
  if (!prerelease) return version;
  if (prerelease.some((identifier) => /^0\d+$/.test(identifier))) return undefined;
  return { ...version, prerelease };
}

export function formatNumberToVersion({ major, minor, revision, prerelease = [] }: SemanticVersion): string {
  const numbers = `${major}.${minor}.${revision}`;
  return prerelease.length > 0 ? `${numbers}-${prerelease.join('.')}` : numbers;
}

function compareTexts(a: string, b: string): number {
  if (a === b) return 0;
  return a > b ? 1 : -1;
}

/**
 * Numbers rank below words. Without leading zeros the longer number is the greater one: `10`
 * against `2` gives 2 - 1 = 1. Equal lengths give 0 and fall through to the comparison as texts.
 */
function compareIdentifiers(a: string, b: string): number {
  const isNumericA = NUMERIC.test(a);
  const isNumericB = NUMERIC.test(b);
  if (isNumericA !== isNumericB) return isNumericA ? -1 : 1;
  // As texts, since a number may have more digits than a `number` holds exactly.
  return (isNumericA && a.length - b.length) || compareTexts(a, b);
}

function comparePrereleases(a: string[], b: string[]): number {
  // A version without prerelease is the release and ranks higher: none against `rc` gives 1 - 0 =
  // 1, and two releases give 0.
  if (a.length === 0 || b.length === 0) return b.length - a.length;
  for (const [index, identifier] of a.entries()) {
    const other = b[index];
    // All identifiers so far were equal, so the longer list wins: `alpha.2` is above `alpha`.
    if (other === undefined) return 1;
    const order = compareIdentifiers(identifier, other);
    if (order !== 0) return order;
  }
  return a.length - b.length;
}

/** Whether `a` is the newer version. */
export function hasHigherSemanticVersion(a: SemanticVersion, b: SemanticVersion): boolean {
  // A difference of 0 lets `||` go on to the next part, so the first part that differs decides.
  const order =
    a.major - b.major ||
    a.minor - b.minor ||
    a.revision - b.revision ||
    comparePrereleases(a.prerelease ?? [], b.prerelease ?? []);
  return order > 0;
}
