/*
 * Tables of addresses check how a token's origin is reduced to a host, and when two addresses
 * count as one server.
 */
import { expect, test } from 'vitest';

import { isSameServerOrigin, normalizeTokenOrigin } from './origins';

test.each([
  ['https://conf.example.org:8443/api', 'conf.example.org:8443'],
  ['conf.example.org:8443', 'conf.example.org:8443'],
  ['192.0.2.7', '192.0.2.7'],
])('a token of %s is kept for %s', (origin, host) => {
  expect(normalizeTokenOrigin(origin)).toBe(host);
});

// Port 443 is the default of https and drops out of the origin, while 8443 stays and tells servers
// apart. "wss" doesn't match even itself, since only http and https are compared.
test.each([
  ['Conf.example.org', 'https://conf.example.org:443', true],
  ['conf.example.org', 'http://conf.example.org', true],
  ['conf.example.org.', 'conf.example.org', true],
  ['conf.example.org.:8443', 'conf.example.org:8443', true],
  ['https://conf.example.org', 'http://conf.example.org', false],
  ['conf.example.org', 'conf.example.org:8443', false],
  ['wss://conf.example.org', 'wss://conf.example.org', false],
  ['', '', false],
])('"%s" and "%s" are the same server: %s', (first, second, isSame) => {
  expect(isSameServerOrigin(first, second)).toBe(isSame);
});
