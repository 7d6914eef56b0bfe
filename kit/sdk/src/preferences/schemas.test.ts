/*
 * Checks what stored preferences decode and encode to: first the walk over single fields, then the
 * desktop schemas, then the conversion of older media device records. The invalid helper builds
 * the whole expected result, so a missing, additional or reordered issue fails the test. The
 * builders stackOf and device give a complete record in which a test changes the few fields it is
 * about.
 */
import { expect, test } from 'vitest';

import { decodeAppSettings } from './appSettings';
import { STORAGE_SCHEMAS } from './catalogue';
import { decodeDto, objectField, type Field } from './fields';
import { assembleLegacyMediaDevicesPreferences, legacyMediaDevicesToPreferences } from './legacyMediaDevices';
import { ensureNotificationsStack } from './notifications';
import type { PreferenceId } from './preferenceSchema';

const invalid = (...issues: [path: string, reason: string][]) => ({
  status: 'invalid',
  issues: issues.map(([path, reason]) => ({ path, reason })),
});

// Many rows are near misses: 0 is not false, '1' is not 1, 1001 is one above the maximum, and a
// Map or a Date is an object but not a plain one.
test.each<[field: Field, value: unknown, reason: string]>([
  [{ kind: 'string' }, null, 'Expected string'],
  [{ kind: 'boolean' }, 0, 'Expected boolean'],
  [{ kind: 'number' }, Infinity, 'Expected valid number'],
  [{ kind: 'integer' }, 2.5, 'Expected valid integer'],
  [{ kind: 'integer', maximum: 1000 }, 1001, 'Expected valid integer'],
  [{ kind: 'enum', values: [1] }, '1', 'Unsupported value'],
  [{ kind: 'notification-value' }, new Date(0), 'Expected a serializable notification value'],
  [{ kind: 'object', fields: {} }, new Map(), 'Expected plain object'],
  [{ kind: 'record', item: { kind: 'string' } }, [], 'Expected record'],
  [{ kind: 'array', item: { kind: 'string' } }, {}, 'Expected array'],
])('%o refuses %o', (field, value, reason) => {
  // Wrapping the value in an object also shows how the path grows, from '$' to '$.value'.
  expect(decodeDto({ value }, objectField({ value: field }))).toEqual(invalid(['$.value', reason]));
});

test('one pass tells every fault', () => {
  const items: unknown[] = ['a', 5];
  // Going from index 1 straight to 3 leaves a hole at index 2, which is not the same as an item
  // holding undefined.
  items[3] = 6; // and nothing before it
  const field = objectField({
    items: { kind: 'array', item: { kind: 'string' } },
    last: { kind: 'record', item: { kind: 'boolean' } },
  });
  // The hole ends the walk of its array, so the 6 at index 3 gets no issue of its own, but the
  // walk still goes on to the next field.
  expect(decodeDto({ items, last: { a: true, b: 1 } }, field)).toEqual(
    invalid(['$.items[1]', 'Expected string'], ['$.items[2]', 'Missing array item'], ['$.last.b', 'Expected boolean']),
  );
});

test('a value that can not be read is refused', () => {
  const value = {
    get secret() {
      throw new Error('secret');
    },
  };
  const field = objectField({ secret: { kind: 'string' } });
  // The issue has a fixed reason and the path '$', so neither the text of the thrown error nor the
  // field's name gets into the result.
  expect(decodeDto(value, field)).toEqual(invalid(['$', 'Cannot read DTO fields']));
});

/**
 * The identifiers p2 and c2 differ on purpose from the keys p1 and c1 under which the table of
 * refused values files them.
 */
const profile = { uuid: 'p2', profileName: '', sipServerUrl: '', isRegisteredUser: false };
const call = { id: 'c2', serverUrl: '', serverIp: '', startTime: 1 };
/**
 * A list of one: _head and _tail both name 'n', which has no links. Adding linkToNext: 'n' makes
 * it point at itself, and the references are refused.
 */
const stackOf = (fields: object) => ({
  settings: { groups: {} },
  notificationsStack: {
    _head: 'n',
    _tail: 'n',
    _stack: {
      n: {
        id: 'n',
        read: false,
        type: 'info',
        message: 'm',
        category: 'c',
        group: 'g',
        timestamp: 1,
        shown: false,
        ...fields,
      },
    },
  },
});

// Key mismatches and broken links can't be seen from one field. Their issues name the container,
// such as '$.callHistory._items', and not the entry.
test.each<[id: PreferenceId, value: unknown, path: string, reason: string]>([
  ['appSettings', { volumeAudio: 50.5 }, '$.volumeAudio', 'Expected valid integer'],
  [
    'connectionSettings',
    { connectionProfiles: { _items: { p1: profile } } },
    '$.connectionProfiles._items',
    'Profile key must match its identifier',
  ],
  [
    'dailerData',
    { addressBook: {}, contacts: {}, callHistory: { _items: { c1: call } } },
    '$.callHistory._items',
    'History key must match its identifier',
  ],
  ['notifications', stackOf({ linkToNext: 'n' }), '$.notificationsStack', 'Invalid notification references'],
  ['notifications', stackOf({ read: true }), '$.notificationsStack._stack.n.read', 'Unsupported value'],
  ['notifications', stackOf({ type: 'warning' }), '$.notificationsStack._stack.n.type', 'Unsupported value'],
  ['pwaState', 'IDLE', '$', 'PWA state is available only for web'],
])('stored %s are refused: %o', (id, value, path, reason) => {
  expect(STORAGE_SCHEMAS.desktop[id].decode(value)).toEqual(invalid([path, reason]));
});

test('what a preference does not describe is dropped', () => {
  const dialer = { addressBook: { a: 1 }, contacts: { b: 2 }, callHistory: { _items: { c2: call } }, more: 1 };
  // Entries of addressBook and contacts are dropped like the unknown 'more', but both objects
  // stay, empty. The call is kept, as its key c2 equals its id.
  expect(STORAGE_SCHEMAS.desktop.dailerData.decode(dialer)).toEqual({
    status: 'valid',
    value: { addressBook: {}, contacts: {}, callHistory: { _items: { c2: call } } },
  });
  expect(STORAGE_SCHEMAS.desktop.purgatoryAutoConnectionSettings.encode({})).toEqual(
    invalid(['$', 'This schema is read-only']),
  );
});

// An unknown theme turns into 'dark', while null counts as no theme at all. Neither makes the
// settings invalid.
test.each([
  ['blue', { themeMode: 'dark' }],
  ['light', { themeMode: 'light' }],
  [null, {}],
])('the stored theme %o', (themeMode, value) => {
  expect(decodeAppSettings('desktop', { themeMode })).toEqual({ status: 'valid', value });
});

test('notifications are stored without what only lives in the page', () => {
  const { encode, decode } = STORAGE_SCHEMAS.desktop.notifications;
  // Encoding sets shown back to false, leaves out the icon and turns the date into ISO text.
  // Decoding accepts that text, though it refuses a Date object.
  const unread = stackOf({ shown: true, icon: 'x', values: { time: new Date(0), nobody: undefined } });
  const stored = stackOf({ values: { time: '1970-01-01T00:00:00.000Z' } });
  expect(encode(unread)).toEqual({ status: 'valid', value: stored });
  expect(decode(stored).status).toBe('valid');
  const empty = { settings: { groups: {} }, notificationsStack: { _stack: {} } };
  // Encoding leaves a warning out, where decoding would refuse the whole record. It was the only
  // entry, so _head and _tail go with it.
  expect(encode(stackOf({ type: 'warning' }))).toEqual({ status: 'valid', value: empty });
  expect(ensureNotificationsStack({ ...empty, notificationsStack: {} })).toEqual(empty);
});

const device = (fields = {}) => ({
  deviceId: 'd',
  kind: 'audioinput',
  label: 'Headset',
  id: 'i',
  groupId: 'g',
  ...fields,
});
/**
 * The chosen microphone is named by the id 'd', the one that device() gives by default, so the
 * conversion can find its label.
 */
const systemDevices = (...items: object[]) => ({
  devices: { items },
  userDevices: { audioInputDevice: { device: 'd', isActiveNoiseSuppression: true } },
});

test('the devices of an earlier version', () => {
  const userMedia = { volumeAudio: 1200, isHiddenSelfView: false, isActiveReplaceBackgroundImageMode: true };
  const known = legacyMediaDevicesToPreferences(systemDevices(device({ resolutions: [{ id: '720p' }, 5] })), userMedia);
  // The volume of 1200 is cut to 1000, and the 5 among the resolutions is skipped because it has
  // no id. Echo cancellation comes out as true although the old records here don't mention it.
  expect(known).toMatchObject({
    devices: [{ deviceId: 'd', resolutionIds: ['720p'] }],
    audioInput: { currentDeviceId: 'd', preferredLabel: 'Headset', noiseSuppression: true, echoCancellation: true },
    userMedia: { audioVolume: 1000, isSelfViewHidden: false },
    videoBackground: { mode: 'image' },
  });
  // A converted record has to pass the current schema as well, or it could not be read back once
  // stored.
  expect(STORAGE_SCHEMAS.desktop.mediaDevicesPreferences.decode(known).status).toBe('valid');

  const incomplete = legacyMediaDevicesToPreferences(systemDevices(device({ groupId: undefined })), undefined);
  // Without a groupId the device is not taken as the current one, but its label is kept as the
  // preferred one.
  expect(incomplete?.audioInput).toMatchObject({ currentDeviceId: undefined, preferredLabel: 'Headset' });
  expect(legacyMediaDevicesToPreferences(undefined, undefined)).toBeUndefined();
});

test('the stored devices take the resolution of a shared screen from its own old record', () => {
  const sources = { preferences: undefined, systemDevices: undefined, userMedia: undefined };
  // The old share record is enough to make a whole set of preferences, even when the other sources
  // are absent.
  const made = assembleLegacyMediaDevicesPreferences({ ...sources, shareSettings: { resolution: '1080p' } });
  expect(made?.share).toEqual({ resolutionId: '1080p' });
  const chosen = { ...made, share: { resolutionId: '720p' } };
  // A resolution already in the new preferences wins: 720p stays although the old record says
  // 1080p.
  expect(
    assembleLegacyMediaDevicesPreferences({ ...sources, preferences: chosen, shareSettings: { resolution: '1080p' } }),
  ).toMatchObject({ share: { resolutionId: '720p' } });
  expect(assembleLegacyMediaDevicesPreferences({ ...sources, shareSettings: undefined })).toBeUndefined();
});
