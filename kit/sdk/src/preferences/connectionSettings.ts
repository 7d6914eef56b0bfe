import { BOOLEAN_FIELD, objectField, optionalField, recordField, STRING_FIELD, type ValueOf } from './fields';
import { createPreferenceSchema } from './preferenceSchema';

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
});
export type StoredConnectionSettings = ValueOf<typeof CONNECTION_SETTINGS_FIELD>;

export const connectionSettingsSchema = createPreferenceSchema({
  id: 'connectionSettings',
  legacyKeys: ['14:userConnectionSettingsStore'],
  writable: true,
  field: CONNECTION_SETTINGS_FIELD,
  findIssue: ({ connectionProfiles }) =>
    Object.entries(connectionProfiles?._items ?? {}).some(([key, { uuid }]) => key !== uuid)
      ? { path: '$.connectionProfiles._items', reason: 'Profile key must match its identifier' }
      : undefined,
});
