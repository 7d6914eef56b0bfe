/*
 * Fixes the text that an authorization key is hashed from, and checks which changes the registry
 * tells its listeners and in what order. Lists are handed straight to `updateProfiles`, since the
 * registry's own source never reports one here.
 */
import { createHash } from 'node:crypto';

import { expect, test } from 'vitest';

import { ANNA, BEN, keyOf } from '../testing/startService';
import { computeAuthorizationKey } from './computeAuthorizationKey';
import { ProfilesRegistry } from './ProfilesRegistry';

const createRegistry = () =>
  new ProfilesRegistry({ strategy: 'loginPassword', subscribeToProfileChanges: () => () => {} });

// Stored tokens are found by it, so its form must never change.
test.each([
  [{ login: 'änna', password: '' }, '["p","s","änna",""]'],
  [{ password: 'x' }, '["p","s",null,"x"]'],
  [{ login: 'anna' }, '["p","s"]'],
])('the key of %o is the hash of %s', (login, text) => {
  // A missing login before a password is written as null, so the password keeps its place; with
  // both missing the list ends after the address.
  const key = computeAuthorizationKey({ profileId: 'p', serverUrl: 's', ...login });
  expect(key).toBe(createHash('sha256').update(text).digest('hex'));
});

test("a profile's listener hears when its key appears, changes or goes, and of nothing else", () => {
  const registry = createRegistry();
  const keys: unknown[] = [];
  registry.subscribeAuthorizationKey('anna', (key) => keys.push(key));
  const changed = { ...ANNA, password: 'new' };
  // Four lists cause three calls, because Ben's arrival in the second leaves Anna's key as it was.
  for (const list of [[ANNA], [ANNA, BEN], [changed, BEN], [BEN]]) registry.updateProfiles(list);
  expect(keys).toEqual([keyOf(ANNA).authorizationKey, keyOf(changed).authorizationKey, undefined]);
});

test('a listener that changes the profiles and throws leaves the others every list, in order', () => {
  const registry = createRegistry();
  const lengths: number[] = [];
  registry.subscribeAuthorizationProfiles(({ length }) => {
    // The condition stops the recursion at two profiles. The inner update happens while the first
    // list is still being handed out, yet the second listener must get length 1 before 2.
    if (length === 1) registry.updateProfiles([ANNA, BEN]);
    throw new Error('Broken listener');
  });
  registry.subscribeAuthorizationProfiles(({ length }) => lengths.push(length));
  registry.updateProfiles([ANNA]);
  expect(lengths).toEqual([1, 2]);
});
