import type { StoredAppSettings } from '../appSettings';
import { shouldApplyShellSetting, type ShellSwitches } from './clientSettings';

/** The application settings that an installation may provide, each with its name there. */
const MANAGED = {
  isAutoRun: 'autorun',
  isMinimizeOnClose: 'minimizeOnClose',
  isEnabledRemoteControlCamera: 'remoteCameraControl',
  isEnabledRemoteControlMicrophone: 'remoteMicControl',
  isMoveContentVideoToFullPosition: 'moveContentVideoToFullscreen',
  isAutoOpenChat: 'autoOpenChat',
  isAutoOpenParticipants: 'autoOpenParticipants',
  isAutoAnswer: 'autoAnswer',
  _isAutoFullscreenMode: 'autoFullscreen',
  _isAutoMute: 'autoMute',
} as const satisfies { [Name in keyof StoredAppSettings]?: keyof ShellSwitches };

type ManagedName = keyof typeof MANAGED;
type ManagedAppSettings = Partial<Record<ManagedName, boolean>>;

/** The provided settings that apply, with the stored ones beside them; nothing when none applies. */
export function mergeShellAppSettings(
  switches: ShellSwitches,
  initial: StoredAppSettings | undefined,
  stored: StoredAppSettings | undefined,
): ManagedAppSettings | undefined {
  const names = Object.keys(MANAGED) as ManagedName[];
  const applied = names.filter((name) => {
    const isInitial = !stored || stored[name] === initial?.[name];
    return shouldApplyShellSetting(switches[MANAGED[name]], isInitial, stored?.[name]);
  });
  if (!applied.length) return undefined;
  const merged: ManagedAppSettings = Object.fromEntries(
    names.map((name) => [name, applied.includes(name) ? switches[MANAGED[name]]?.value : stored?.[name]]),
  );
  // There is room for only one of the two beside the call.
  return merged.isAutoOpenParticipants ? { ...merged, isAutoOpenChat: false } : merged;
}
