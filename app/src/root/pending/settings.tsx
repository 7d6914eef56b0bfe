/*
 * Supplies the settings form as an empty slot and each settings page as a panel with a title and
 * no content. The form has no title because, unlike the pages, it is not a panel.
 */
import { messagesDescriptors } from '@pelora/translations';

import { emptyPanel, emptySlot } from './standIns';

export const createUserSettingsForm = emptySlot;
export const createDisplayNamePanel = emptyPanel(messagesDescriptors.displayName);
export const createCallSettingsPanel = emptyPanel(messagesDescriptors.settingsCalls);
export const createRemoteControlPanel = emptyPanel(messagesDescriptors.micControlInActiveCall);
export const createLaunchSettingsPanel = emptyPanel(messagesDescriptors.launchAndUpdate);
export const createNotificationSettingsPanel = emptyPanel(messagesDescriptors.notifications);
export const createAutoOpenSettingsPanel = emptyPanel(messagesDescriptors.settingsAutomaticDisplay);
