/*
 * Defines which application settings each variant stores and turns untrusted stored values into
 * checked ones. One field description covers all the settings, and each variant's schema picks its
 * share of the names from it. `restoreAppSettings` decodes through `decodeAppSettings` and then
 * settles the theme, while a theme missing from the stored value stays open until that last step.
 * Failures come back as an invalid result, including those thrown while a value is being read.
 */
import type { Validation } from '../contracts/storage';
import type { ApplicationVariant } from '../contracts/variants';
import {
  BOOLEAN_FIELD,
  enumField,
  invalidResult,
  isPlainObject,
  NUMBER_FIELD,
  objectField,
  optionalField,
  pickFields,
  STRING_FIELD,
  type ValueOf,
} from './fields';
import { createPreferenceSchema } from './preferenceSchema';

export const ThemeMode = { LIGHT: 'light', DARK: 'dark', SYSTEM: 'system' } as const;
export type ThemeMode = (typeof ThemeMode)[keyof typeof ThemeMode];
/**
 * Stands in for a missing theme and for an unknown one.
 */
export const DEFAULT_THEME_MODE: ThemeMode = ThemeMode.DARK;

export const AutoPictureInPictureMode = { ALWAYS: 'always', PRESENTER: 'presenter', NEVER: 'never' } as const;
export type AutoPictureInPictureMode = (typeof AutoPictureInPictureMode)[keyof typeof AutoPictureInPictureMode];

export const AppMode = {
  DEEP_LINK: 'DEEP_LINK',
  INITIAL_SETUP: 'INITIAL_SETUP',
  WORKSPACE: 'WORKSPACE',
  ONLINE: 'ONLINE',
  COMPACT: 'COMPACT',
  SUPER_COMPACT: 'SUPER_COMPACT',
} as const;
export type AppMode = (typeof AppMode)[keyof typeof AppMode];

const FLAG = optionalField(BOOLEAN_FIELD);
const NUMBER = optionalField(NUMBER_FIELD);
/**
 * Used for the two volumes. `widthAside` and `heightWhiteboard` take `NUMBER` instead.
 */
const INTEGER = optionalField({ kind: 'integer' });

/**
 * The names are the keys of the stored record, so renaming one loses its saved value. The enum
 * texts repeat `ThemeMode`, `AutoPictureInPictureMode` and `AppMode` by hand: a value added there
 * has to be added here too.
 */
const DESKTOP_FIELD = objectField({
  themeMode: optionalField(enumField('light', 'dark', 'system')),
  isAutoOpenChat: FLAG,
  isAutoOpenParticipants: FLAG,
  isMutedAudio: FLAG,
  volumeAudio: INTEGER,
  volumeAudioSaved: INTEGER,
  isAutoRun: FLAG,
  isAutoAnswer: FLAG,
  isMinimizeOnClose: FLAG,
  _isAutoMute: FLAG,
  _isAutoFullscreenMode: FLAG,
  isMoveContentVideoToFullPosition: FLAG,
  widthAside: NUMBER,
  heightWhiteboard: NUMBER,
  isEnabledRemoteControlCamera: FLAG,
  isEnabledRemoteControlMicrophone: FLAG,
  isPlayRingtoneOnIncomingCall: FLAG,
  isAlwaysOnTopInCall: FLAG,
  /** Of an older record: `pictureInPictureMode` took its place. */
  isAutoPictureInPictureEnabled: FLAG,
  pictureInPictureMode: optionalField(enumField('always', 'presenter', 'never')),
  mode: optionalField(enumField('DEEP_LINK', 'INITIAL_SETUP', 'WORKSPACE', 'ONLINE', 'COMPACT', 'SUPER_COMPACT')),
  appVersion: optionalField(STRING_FIELD),
});
/**
 * The desktop's fields plus two that its schema does not pick.
 */
const APP_SETTINGS_FIELD = objectField({ ...DESKTOP_FIELD.fields, isSkippedPrompt: FLAG, isSecondCamMirrored: FLAG });
export type StoredAppSettings = ValueOf<typeof APP_SETTINGS_FIELD>;

const createSchema = (key: string, schemaVersion: number, names: (keyof StoredAppSettings)[]) =>
  createPreferenceSchema({
    id: 'appSettings',
    legacyKeys: [key],
    writable: true,
    schemaVersion,
    field: pickFields(APP_SETTINGS_FIELD, names),
  });

/**
 * The desktop takes all the names in `DESKTOP_FIELD`, so a field added there is stored at once.
 * The web stores a new field when it is also listed here. The screencast has a key of its own and
 * keeps a single flag.
 */
export const APP_SETTINGS_SCHEMAS = {
  desktop: createSchema('14:appSettingsStore', 2, Object.keys(DESKTOP_FIELD.fields) as (keyof StoredAppSettings)[]),
  web: createSchema('14:appSettingsStore', 2, [
    'themeMode',
    'isSkippedPrompt',
    'isMutedAudio',
    'volumeAudio',
    'volumeAudioSaved',
    'widthAside',
    'isAutoOpenChat',
    'isAutoOpenParticipants',
    'isEnabledRemoteControlCamera',
    'isEnabledRemoteControlMicrophone',
    'isSecondCamMirrored',
    'isAutoPictureInPictureEnabled',
    'pictureInPictureMode',
  ]),
  screencast: createSchema('14:AppSettings', 1, ['isAutoAnswer']),
};

export function normalizeThemeMode(value: unknown): ThemeMode {
  // Compares exactly: "light" stays "light", while "Light", "sepia" and undefined all become
  // "dark".
  return Object.values(ThemeMode).find((mode) => mode === value) ?? DEFAULT_THEME_MODE;
}

/** Reads stored settings. A theme that this version doesn't know must not cost the user all the others. */
export function decodeAppSettings(variant: ApplicationVariant, value: unknown): Validation<StoredAppSettings> {
  const appSettingsSchema = APP_SETTINGS_SCHEMAS[variant];
  // Left to the schema, which decides about values that are no plain object. Spreading them below
  // would hide what they were.
  if (!isPlainObject(value)) return appSettingsSchema.decode(value);
  try {
    // A missing theme stays undefined, so that `restoreAppSettings` can still use the initial one.
    // An unknown theme becomes "dark" here and thereby takes precedence over the initial one.
    const themeMode = value.themeMode == null ? undefined : normalizeThemeMode(value.themeMode);
    return appSettingsSchema.decode({ ...value, themeMode });
  } catch {
    // Reading or spreading `value` can run getters that throw. The caller gets an invalid result
    // for the whole record instead of an exception.
    return invalidResult('$', 'Cannot read DTO fields');
  }
}

/** The settings to start with. They name a theme wherever the variant has one. */
export function restoreAppSettings({
  variant,
  persisted = {},
  initialThemeMode,
}: {
  variant: ApplicationVariant;
  persisted?: unknown;
  initialThemeMode?: unknown;
}): Validation<StoredAppSettings> {
  const decoded = decodeAppSettings(variant, persisted);
  // The screencast's schema has no `themeMode`, so none may be added to its value.
  if (decoded.status === 'invalid' || variant === 'screencast') return decoded;
  // With nothing stored and "light" as the initial theme the result is "light". With "sepia"
  // stored it is "dark", whatever the initial theme.
  const themeMode = normalizeThemeMode(decoded.value.themeMode ?? initialThemeMode);
  return { status: 'valid', value: { ...decoded.value, themeMode } };
}
