import type { KeyboardActionsOrchestrator } from '@pelora/sdk';

import type { InCallStores } from '../in-call';
import type { MediaDevices } from '../media-devices';
import type { UserProfile } from '../user-profile';

export type WithDevices = { store: MediaDevices };
export type WithProfile = { profileStore: UserProfile };
export type WithKeyboard = { actionsOrchestrator: KeyboardActionsOrchestrator };
/** The volume of all that the client plays is a setting of the application, not of a device. */
export type WithAppVolume = Pick<InCallStores, 'appSettingsState' | 'appSettingsCommands'>;
