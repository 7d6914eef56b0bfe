/*
 * Collects the schemas of all stored preferences into one frozen table for each variant. Shared
 * schemas are defined once and narrowed in `createStorageSchemas`, where variants other than the
 * desktop get several of them read-only. The list of ids and the `Preferences` type are both
 * derived from the desktop's table, so the tables are the place to add a preference. The order of
 * `legacyKeys` matters: `importProvidedSettings` reads and writes the first one.
 */
import type { ApplicationVariant } from '../contracts/variants';
import { APP_SETTINGS_SCHEMAS } from './appSettings';
import { createConnectionSettingsSchema } from './connectionSettings';
import { dailerDataSchema } from './dailerData';
import { BOOLEAN_FIELD, objectField, optionalField, STRING_FIELD } from './fields';
import { MEDIA_DEVICES_KEYS, mediaDevicesSchema } from './mediaDevices';
import { notificationsSchema } from './notifications';
import {
  createPreferenceSchema,
  toReadOnlySchema,
  type PreferenceId,
  type PreferencesSchema,
} from './preferenceSchema';
import { createPwaStateSchema } from './pwaState';

const localeSchema = createPreferenceSchema({
  id: 'locale',
  legacyKeys: ['lang'],
  writable: true,
  field: STRING_FIELD,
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

/**
 * Has no key of its own and is never written. The web's key is supplied where the table is built.
 */
const purgatoryAutoConnectionSettingsSchema = createPreferenceSchema({
  id: 'purgatoryAutoConnectionSettings',
  legacyKeys: [],
  writable: false,
  field: objectField({ conference: optionalField(STRING_FIELD), pin: optionalField(STRING_FIELD) }),
});

function createStorageSchemas(variant: ApplicationVariant) {
  // Hands the schema through unchanged for the desktop and gives the other variants a read-only
  // one.
  const onDesktop = <Value>(schema: PreferencesSchema<Value>) =>
    variant === 'desktop' ? schema : toReadOnlySchema(schema);
  // The web reads the first three keys of `MEDIA_DEVICES_KEYS`, so inserting a key near the front
  // changes what it finds. The spread makes a copy, which leaves the shared schema as it is.
  const mediaDevices = {
    desktop: mediaDevicesSchema,
    web: Object.freeze({ ...mediaDevicesSchema, legacyKeys: MEDIA_DEVICES_KEYS.slice(0, 3) }),
    screencast: toReadOnlySchema(mediaDevicesSchema, ['14:systemDevicesStore']),
  };
  // `satisfies` makes a missing id a compile error, yet keeps the exact type of each schema, from
  // which `Preferences` infers its values.
  return Object.freeze({
    locale: localeSchema,
    appSettings: APP_SETTINGS_SCHEMAS[variant],
    pwaState: createPwaStateSchema(variant),
    connectionSettings: createConnectionSettingsSchema(variant),
    mediaDevicesPreferences: mediaDevices[variant],
    dailerData: onDesktop(dailerDataSchema),
    notifications: onDesktop(notificationsSchema),
    hardwareNotification: onDesktop(hardwareNotificationSchema),
    purgatoryAutoConnectionSettings: toReadOnlySchema(
      purgatoryAutoConnectionSettingsSchema,
      variant === 'web' ? ['14:purgatoryAutoConnectionSettingsStore'] : [],
    ),
  }) satisfies { [Id in PreferenceId]: PreferencesSchema };
}

/** Every preference that outlives the page, as each variant keeps it. */
export const STORAGE_SCHEMAS = Object.freeze({
  web: createStorageSchemas('web'),
  desktop: createStorageSchemas('desktop'),
  screencast: createStorageSchemas('screencast'),
});

/** The same in every variant. */
export const PREFERENCE_IDS = Object.keys(STORAGE_SCHEMAS.desktop) as readonly PreferenceId[];

/** The decoded value of each preference. */
export type Preferences = {
  [Id in PreferenceId]: (typeof STORAGE_SCHEMAS.desktop)[Id] extends PreferencesSchema<infer Value> ? Value : never;
};

/**
 * Compares with the listed ids instead of looking the name up in a table, so inherited names such
 * as "toString" are refused, as are values that are no strings.
 */
export const isPreferenceId = (value: unknown): value is PreferenceId => PREFERENCE_IDS.some((id) => id === value);
