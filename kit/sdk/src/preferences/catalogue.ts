import { appSettingsSchema } from './appSettings';
import { connectionSettingsSchema } from './connectionSettings';
import { dailerDataSchema } from './dailerData';
import { BOOLEAN_FIELD, enumField, invalidResult, objectField, optionalField, STRING_FIELD } from './fields';
import { mediaDevicesSchema } from './mediaDevices';
import { notificationsSchema } from './notifications';
import { createPreferenceSchema, type PreferenceId, type PreferencesSchema } from './preferenceSchema';

const localeSchema = createPreferenceSchema({
  id: 'locale',
  legacyKeys: ['lang'],
  writable: true,
  field: STRING_FIELD,
});

/** The installed web application's own state: the desktop client never has one. */
const pwaStateSchema = Object.freeze({
  ...createPreferenceSchema({ id: 'pwaState', legacyKeys: [], writable: false, field: enumField() }),
  decode: () => invalidResult('$', 'PWA state is available only for web'),
});

const hardwareNotificationSchema = createPreferenceSchema({
  id: 'hardwareNotification',
  legacyKeys: ['14:hardwareNotification'],
  writable: true,
  field: objectField({
    isActiveHardwareNotification: optionalField(BOOLEAN_FIELD),
    selectedActivePort: optionalField(objectField({ path: STRING_FIELD })),
  }),
});

const purgatoryAutoConnectionSettingsSchema = createPreferenceSchema({
  id: 'purgatoryAutoConnectionSettings',
  legacyKeys: [],
  writable: false,
  field: objectField({ conference: optionalField(STRING_FIELD), pin: optionalField(STRING_FIELD) }),
});

/** Every preference that outlives the page. */
export const STORAGE_SCHEMAS = Object.freeze({
  locale: localeSchema,
  appSettings: appSettingsSchema,
  pwaState: pwaStateSchema,
  connectionSettings: connectionSettingsSchema,
  mediaDevicesPreferences: mediaDevicesSchema,
  dailerData: dailerDataSchema,
  notifications: notificationsSchema,
  hardwareNotification: hardwareNotificationSchema,
  purgatoryAutoConnectionSettings: purgatoryAutoConnectionSettingsSchema,
}) satisfies { [Id in PreferenceId]: PreferencesSchema };

/** The decoded value of each preference. */
export type Preferences = {
  [Id in PreferenceId]: (typeof STORAGE_SCHEMAS)[Id] extends PreferencesSchema<infer Value> ? Value : never;
};

export const isPreferenceId = (value: unknown): value is PreferenceId =>
  typeof value === 'string' && Object.hasOwn(STORAGE_SCHEMAS, value);
