import { readdir } from 'node:fs/promises';

import { mapToSemanticVersion, type SemanticVersion } from '@pelora/utils';

const RELEASES_LIMIT = 10;

type Filter = (version: SemanticVersion) => boolean;

/** Releases later than `from`, up to and including `to`. */
export interface VersionRange {
  from?: SemanticVersion;
  to?: SemanticVersion;
}

/** Newest first. A release is a folder named by its version. */
export async function getAvailableReleases(folder: string): Promise<SemanticVersion[]> {
  const entries = await readdir(folder, { withFileTypes: true });
  return entries
    .flatMap((entry) => (entry.isDirectory() ? (mapToSemanticVersion(entry.name) ?? []) : []))
    .toSorted((a, b) => compareNumbers(b, a));
}

export async function getLastTenReleases(
  folder: string,
  filter: Filter = () => true,
  limit = RELEASES_LIMIT,
): Promise<SemanticVersion[]> {
  return (await getAvailableReleases(folder)).filter(filter).slice(0, limit);
}

export function resolveFilterReleases({ from, to }: VersionRange): Filter {
  return (version) => (!from || compareNumbers(version, from) > 0) && (!to || compareNumbers(version, to) <= 0);
}

/** The notes of a pre-release are those of its release, so what follows the numbers is left out. */
function compareNumbers(a: SemanticVersion, b: SemanticVersion): number {
  return a.major - b.major || a.minor - b.minor || a.revision - b.revision;
}
