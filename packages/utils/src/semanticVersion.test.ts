/*
 * Checks reading, writing and ranking of versions, with the refused spellings listed one by one.
 */
import { expect, test } from 'vitest';

import { formatNumberToVersion, hasHigherSemanticVersion, mapToSemanticVersion } from './index';

test('a version survives the way through its parts', () => {
  const version = mapToSemanticVersion('1.2.3-rc.1');
  expect(version).toEqual({ major: 1, minor: 2, revision: 3, prerelease: ['rc', '1'] });
  expect(version && formatNumberToVersion(version)).toBe('1.2.3-rc.1');
  expect(formatNumberToVersion({ major: 1, minor: 0, revision: 0 })).toBe('1.0.0');
});

// `%j` prints the text as JSON, which keeps the line break of the last case visible in the test's
// name. That case holds because `$` without the `m` flag matches only at the very end.
test.each(['1.2.3+build', '01.2.3', '1.2.3-rc.01', '1.2', '1.2.3-', '1.2.3-a..b', 'v1.2.3', '1.2.3\n'])(
  '%j is no version',
  (text) => expect(mapToSemanticVersion(text)).toBeUndefined(),
);

test('versions rank by number, a prerelease below its release', () => {
  const ascending = [
    '0.9.10',
    '1.0.0-1',
    '1.0.0-2',
    '1.0.0-10',
    '1.0.0-alpha',
    '1.0.0-alpha.2',
    '1.0.0-alpha.10',
    '1.0.0-beta',
    '1.0.0',
    '1.0.2',
    '1.0.10',
    '1.1.0',
    '10.0.0',
  ].map((text) => mapToSemanticVersion(text)!);
  // Compares each version with each, itself included: 169 pairs, where an equal pair must give
  // `false`.
  for (const [i, a] of ascending.entries())
    for (const [j, b] of ascending.entries())
      expect(hasHigherSemanticVersion(a, b), `${formatNumberToVersion(a)} above ${formatNumberToVersion(b)}`).toBe(
        i > j,
      );
});
