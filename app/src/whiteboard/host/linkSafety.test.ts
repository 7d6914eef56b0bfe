/*
 * Checks which links `isSafeLink` accepts, among them relative, malformed and repeatedly encoded
 * ones.
 */
import { expect, test } from 'vitest';

import { isSafeLink } from './linkSafety';

/**
 * Each layer encodes the one before: ':' becomes '%3A', then '%253A'.
 */
const encode = (times: number, link = 'http://example.org'): string =>
  times === 0 ? link : encode(times - 1, encodeURIComponent(link));

// Five layers pass and six don't, though the same link lies beneath.
test.each([
  ['https://example.org/two%20words', true],
  ['/relative', true],
  ['https://example.org/100%25', true],
  [encode(5), true],
  [encode(6), false],
  ['https://example.org/100%', false],
  ['javascript:alert(1)', false],
  ['%6Aavascript:alert(1)', false],
  ['file:///etc/passwd', false],
  ['https://exam\u200Dple.org', false],
  ['https://example.org/%0A', false],
  ['%20', false],
  [undefined, false],
])('%s may be opened: %s', (link, isSafe) => {
  expect(isSafeLink(link)).toBe(isSafe);
});
