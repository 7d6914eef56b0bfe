import type { Validation } from '../contracts/storage';
import {
  BOOLEAN_FIELD,
  enumField,
  invalidResult,
  isPlainObject,
  NUMBER_FIELD,
  objectField,
  optionalField,
  STRING_FIELD,
  type ValueOf,
} from './fields';
import { createPreferenceSchema } from './preferenceSchema';

export const ThemeMode = { LIGHT: 'light', DARK: 'dark', SYSTEM: 'system' } as const;
export type ThemeMode = (typeof ThemeMode)[keyof typeof ThemeMode];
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
const INTEGER = optionalField({ kind: 'integer' });

const APP_SETTINGS_FIELD = objectField({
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
export type StoredAppSettings = ValueOf<typeof APP_SETTINGS_FIELD>;

export const appSettingsSchema = createPreferenceSchema({
  id: 'appSettings',
  legacyKeys: ['14:appSettingsStore'],
  writable: true,
  schemaVersion: 2,
  field: APP_SETTINGS_FIELD,
});

export function normalizeThemeMode(value: unknown): ThemeMode {
  return Object.values(ThemeMode).find((mode) => mode === value) ?? DEFAULT_THEME_MODE;
}

/** Reads stored settings. A theme that this version doesn't know must not cost the user all the others. */
export function decodeAppSettings(value: unknown): Validation<StoredAppSettings> {
  if (!isPlainObject(value)) return appSettingsSchema.decode(value);
  try {
    const themeMode = value.themeMode == null ? undefined : normalizeThemeMode(value.themeMode);
    return appSettingsSchema.decode({ ...value, themeMode });
  } catch {
    return invalidResult('$', 'Cannot read DTO fields');
  }
}

/** The settings to start with. They always name a theme. */
export function restoreAppSettings({
  persisted = {},
  initialThemeMode,
}: {
  persisted?: unknown;
  initialThemeMode?: unknown;
}): Validation<StoredAppSettings> {
  const decoded = decodeAppSettings(persisted);
  if (decoded.status === 'invalid') return decoded;
  const themeMode = normalizeThemeMode(decoded.value.themeMode ?? initialThemeMode);
  return { status: 'valid', value: { ...decoded.value, themeMode } };
}
