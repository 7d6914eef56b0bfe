/*
 * Runs the merge over a table of cases, each giving the common base, this page's value, the stored
 * value and the expected result.
 */
import { expect, test } from 'vitest';

import { mergeUnchangedFields } from './mergeUnchangedFields';

const anonymous = { isRegisteredUser: false };
const anna = { isRegisteredUser: true, enteredName: 'anna' };
const ben = { isRegisteredUser: true, enteredName: 'ben' };

// In the third case both login fields differ from the base, so ben's name is deleted from the
// merged copy instead of surviving beside `isRegisteredUser: false`.
test.each([
  ['a login stays', anonymous, { ...anonymous, displayName: 'Guest' }, anna, { ...anna, displayName: 'Guest' }],
  ['a name that was removed stays away', { ...anna, displayName: 'A' }, { ...ben, displayName: 'A' }, anna, ben],
  ['a profile that this page removes goes', anna, anonymous, ben, anonymous],
  ['who signs in after a sign-out is signed in', anna, ben, { ...anna, isRegisteredUser: false }, ben],
])('of what another page has stored, %s', (_, base, own, stored, expected) => {
  expect(mergeUnchangedFields(base, own, stored)).toEqual(expected);
});
