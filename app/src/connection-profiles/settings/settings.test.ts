/*
 * Checks the settings store, the display name form and the rules without a page or a server.
 * Settings are created through the real factory and read through its public state, so the proxy
 * and the reaction take part. Tables of cases pin down the limits of names, PINs and whole
 * settings.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { createConnectionSettingsStore } from './createConnectionSettingsStore';
import { findDisplayNameError } from './displayName';
import { isValidConnectionSettings, isValidPin } from './rules';
import { createUserSettingsFormStore } from './UserSettingsForm';

const account = { sipServerUrl: 'a.example.org', isRegisteredUser: true, enteredName: 'anna', enteredPassword: 'pw' };

/**
 * Destroys the store when the test ends, which spares the tests their own cleanup.
 */
function createSettings(options?: Parameters<typeof createConnectionSettingsStore>[0]) {
  const store = createConnectionSettingsStore(options);
  onTestFinished(() => store.destroy());
  return store.state;
}

test('the login is that of the current profile only while it has an account, and goes with the profile', () => {
  const hideSipServerUrlError = vi.fn();
  const settings = createSettings({ initialState: { displayName: 'Anna' }, coreApi: { hideSipServerUrlError } });
  // The empty uuid makes the model draw a random one, so the test takes it from the returned
  // profile.
  const { uuid } = settings.addConnectionProfile({ ...account, uuid: '', profileName: 'Work' });
  settings.setCurrentConnectionProfile({ uuid });
  expect([settings.enteredName, settings.isValidForAuthorizationByLoginPassword]).toEqual(['anna', true]);

  // The change still carries the password 'pw'. That the next line reads undefined comes from the
  // view, which hides it for an anonymous profile.
  settings.editConnectionProfile({ ...account, uuid, profileName: 'Work', isRegisteredUser: false });
  expect([settings.enteredPassword, settings.isValidForConnectionWithoutRegister]).toEqual([undefined, true]);
  // One call, for the change from no address to a.example.org. The edit set the same address again
  // and so didn't count.
  expect(hideSipServerUrlError).toHaveBeenCalledTimes(1);

  settings.removeConnectionProfile(uuid);
  // Nobody cleared the choice by hand: removing the profile emptied the reference to it.
  expect([settings.currentProfileId, settings.isReadyForConnection]).toEqual([undefined, false]);
  expect(settings.editConnectionProfile({ ...account, uuid, profileName: 'Gone' })).toBeUndefined();
});

test('a stored choice of a profile that is not there counts as none', () => {
  expect(createSettings({ initialState: { currentConnectionProfile: 'lost' } }).sipServerUrl).toBeUndefined();
});

test('the second presentation stream is reached only by way of the first', () => {
  const settings = createSettings();
  // From a participant call this step isn't allowed and is passed over without an error.
  settings.setPresentationSecondStreamCallType();
  expect(settings.isParticipantCall).toBe(true);
  settings.setPresentationMainStreamCallType();
  settings.setPresentationSecondStreamCallType();
  // There is no profile at all here; isRegisteredUser is true because of the presentation call.
  expect([settings.isPresentationSecondStreamCall, settings.isRegisteredUser]).toEqual([true, true]);
});

// The second case needs the cleaning after the trimming, as the space comes to the front when the
// semicolon goes.
test.each([
  ['  @Front (Desk) ', 'Front Desk'],
  [' ; Desk', 'Desk'],
  [String.raw`a^;,"+$%\/'|@)([]{}><→b`, 'ab'],
])('the display name "%s" is stored as "%s"', (given, stored) => {
  const settings = createSettings();
  settings.setDisplayName(given);
  expect(settings.displayName).toBe(stored);
});

test('whoever deletes the first name can type another in its place', () => {
  const { userSettingsFormStore: form } = createUserSettingsFormStore({ displayName: 'Maria Petrova' });
  // The space in front must survive while typing, so that a new first name can be put before it.
  // The trimmed form is the one meant for storing.
  form.setDisplayName(' Petrova');
  expect([form.displayName, form.trimmedDisplayName]).toEqual([' Petrova', 'Petrova']);
});

// The length limit counts bytes, not letters: 'ä' takes two in UTF-8, so 100 of them make exactly
// 200 and pass, while 101 make 202 and fail. 'A ' is too short because the space at its end
// doesn't count.
test.each([
  ['', 'fieldIsRequired'],
  ['A', 'minimumTwoCharacters'],
  ['A ', 'minimumTwoCharacters'],
  ['ä'.repeat(100), undefined],
  ['ä'.repeat(101), 'displayNameIsTooLong'],
  ['An\tna', 'displayNameContainsDeprecatedSymbols'],
])('display name %#', (name, error) => expect(findDisplayNameError(name)).toBe(error));

// Each case is laid over a valid account named Anna, so the first, with no change, shows that the
// base passes and the others fail or pass by their own change.
test.each([
  [{}, true],
  [{ enteredPassword: '' }, false],
  [{ isRegisteredUser: false, enteredName: '', enteredPassword: '' }, true],
  [{ sipServerUrl: 'no server' }, false],
  [{ displayName: 'A' }, false],
])('settings with %o are valid: %s', (change, isValid) => {
  expect(isValidConnectionSettings({ ...account, displayName: 'Anna', ...change })).toBe(isValid);
});

test('a PIN is one to fifteen digits', () => {
  // Covers both ends of the range, 1 and 15 digits, and then one digit too many, a space, a line
  // break, an empty PIN and none.
  const pins = ['0', '1'.repeat(15), '1'.repeat(16), ' 1', '1\n', '', undefined];
  expect(pins.map(isValidPin)).toEqual([true, true, false, false, false, false, false]);
});
