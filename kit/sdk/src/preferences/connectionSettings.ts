/*
 * Builds the schema that checks connection settings when they are read and written, for one
 * application variant at a time. A single description covers the fields of all variants, and the
 * factory narrows it to the names listed for the variant in hand. Profiles sit in a table keyed by
 * their uuid, and a record whose keys disagree with its profiles is refused. The web variant wraps
 * the common `encode` in one that also asks its context whether a login may be stored.
 */
import type { ApplicationVariant } from '../contracts/variants';
import {
  BOOLEAN_FIELD,
  enumField,
  invalidResult,
  isPlainObject,
  objectField,
  optionalField,
  pickFields,
  recordField,
  STRING_FIELD,
  type ValueOf,
} from './fields';
import { createPreferenceSchema, type PreferencesSchema } from './preferenceSchema';

const CONNECTION_PROFILE_FIELD = objectField({
  uuid: STRING_FIELD,
  profileName: STRING_FIELD,
  sipServerUrl: STRING_FIELD,
  isRegisteredUser: BOOLEAN_FIELD,
  isRegisteredUserByCookie: optionalField(BOOLEAN_FIELD),
  enteredName: optionalField(STRING_FIELD),
  /** Only in memory: stored text keeps it no longer. Records of earlier versions may still hold one. */
  enteredPassword: optionalField(STRING_FIELD),
});
export type StoredConnectionProfile = ValueOf<typeof CONNECTION_PROFILE_FIELD>;

const CONNECTION_SETTINGS_FIELD = objectField({
  displayName: optionalField(STRING_FIELD),
  /** The chosen profile's uuid. */
  currentConnectionProfile: optionalField(STRING_FIELD),
  connectionProfiles: optionalField(objectField({ _items: optionalField(recordField(CONNECTION_PROFILE_FIELD)) })),
  conference: optionalField(STRING_FIELD),
  stateValue: optionalField(
    enumField('PARTICIPANT_CALL_TYPE', 'PRESENTATION_MAIN_STREAM_CALL_TYPE', 'PRESENTATION_SECOND_STREAM_CALL_TYPE'),
  ),
  // The web page has one server, and so one form in place of profiles.
  isRegisteredUser: optionalField(BOOLEAN_FIELD),
  enteredName: optionalField(STRING_FIELD),
  enteredPassword: optionalField(STRING_FIELD),
});
export type StoredConnectionSettings = ValueOf<typeof CONNECTION_SETTINGS_FIELD>;

const FIELD_NAMES = {
  desktop: ['displayName', 'currentConnectionProfile', 'connectionProfiles'],
  web: ['displayName', 'conference', 'isRegisteredUser', 'enteredName', 'enteredPassword'],
  screencast: ['displayName', 'currentConnectionProfile', 'connectionProfiles', 'conference', 'stateValue'],
} as const;

export function createConnectionSettingsSchema(
  variant: ApplicationVariant,
): PreferencesSchema<StoredConnectionSettings> {
  const schema = createPreferenceSchema({
    id: 'connectionSettings',
    legacyKeys: [variant === 'desktop' ? '14:userConnectionSettingsStore' : '14:connectionSettingsStore'],
    writable: true,
    field: pickFields(CONNECTION_SETTINGS_FIELD, FIELD_NAMES[variant]),
    // Without a table there is nothing to compare, so the record passes. `{ a: { uuid: 'b' } }` is
    // refused, since the chosen profile is named by uuid and a lookup under that key would miss
    // it.
    findIssue: ({ connectionProfiles }) =>
      Object.entries(connectionProfiles?._items ?? {}).some(([key, { uuid }]) => key !== uuid)
        ? { path: '$.connectionProfiles._items', reason: 'Profile key must match its identifier' }
        : undefined,
  });
  if (variant !== 'web') return schema;

  return Object.freeze({
    ...schema,
    /** A login is kept only by a page that offers the form to change it. */
    encode(value: unknown, context?: unknown) {
      // The common check comes first, so that the policy below sees only fields of the right type.
      const result = schema.encode(value);
      if (result.status === 'invalid') return result;
      const { conference, displayName, isRegisteredUser, enteredName, enteredPassword } = result.value;
      // Stays undefined for a missing or malformed context, which is neither leave to store a
      // login nor an order to drop it.
      const availableAuthForm = isPlainObject(context) ? context.availableAuthForm : undefined;
      // Encoded anew from the harmless fields, so that the login names are absent from the result
      // rather than blanked.
      if (availableAuthForm === false) return schema.encode({ conference, displayName, isRegisteredUser: false });
      // An empty string counts as a login too, as only undefined means absent. A record with just
      // `isRegisteredUser: false` has none and passes without a context.
      const hasLogin = isRegisteredUser === true || enteredName !== undefined || enteredPassword !== undefined;
      return hasLogin && availableAuthForm !== true
        ? invalidResult('$', 'Web credential persistence requires the auth-form policy context')
        : result;
    },
  });
}
