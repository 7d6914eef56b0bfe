/*
 * Describes the provided settings as a tree of optional leaves and decides whether a leaf replaces
 * the value in use. The types are derived from the same description that the decoder walks, so a
 * setting added there reaches both.
 */
import { BOOLEAN_FIELD, objectField, optionalField, STRING_FIELD, type Field, type ValueOf } from '../fields';

/**
 * Both parts are optional, so a leaf with just the overwrite flag still decodes and is passed over
 * later.
 */
const leaf = <const Value extends Field>(value: Value) =>
  optionalField(objectField({ value: optionalField(value), overwriteUserSettings: optionalField(BOOLEAN_FIELD) }));
const TEXT = leaf(STRING_FIELD);
const SWITCH = leaf(BOOLEAN_FIELD);

/** What the page reads of the settings that came with the installation. */
export const SHELL_CLIENT_SETTINGS_FIELDS = objectField({
  profile: optionalField(objectField({ serverUrl: TEXT, name: TEXT, profileName: TEXT })),
  settings: optionalField(
    objectField({
      displayName: TEXT,
      autorun: SWITCH,
      minimizeOnClose: SWITCH,
      remoteMicControl: SWITCH,
      remoteCameraControl: SWITCH,
      moveContentVideoToFullscreen: SWITCH,
      autoOpenChat: SWITCH,
      autoOpenParticipants: SWITCH,
      autoAnswer: SWITCH,
      autoFullscreen: SWITCH,
      autoMute: SWITCH,
      disableConfirms: SWITCH,
      disableNotifications: SWITCH,
      disableErrors: SWITCH,
      hardwareNotification: SWITCH,
    }),
  ),
});
export type ShellClientSettings = ValueOf<typeof SHELL_CLIENT_SETTINGS_FIELDS>;
export type ShellProfile = NonNullable<ShellClientSettings['profile']>;
export type ShellSwitches = NonNullable<ShellClientSettings['settings']>;

/** The user's own choice stays, unless the leaf says otherwise. `isInitial`: there is none yet. */
export function shouldApplyShellSetting<Value>(
  setting: { value?: Value; overwriteUserSettings?: boolean } | undefined,
  isInitial: boolean,
  oldState: Value | undefined,
): boolean {
  // Only undefined means that nothing is provided; false and an empty string are values and can
  // apply.
  if (setting?.value === undefined) return false;
  // When overwriting, an equal value is no change: a provided true replaces false but gives false
  // here against a stored true.
  return isInitial || (setting.overwriteUserSettings === true && setting.value !== oldState);
}
