/*
 * Builds the updates submenu from a checkbox, which stores whether to check at start, and an item
 * that checks at once and shows failures. The stored setting is read once, while the menu is
 * built.
 */
import type { MenuItem } from '@pelora/desktop';
import { messageDescriptors, type MessageDescriptor, termsMessagesDescriptors as terms } from '@pelora/translations';

import type { Updater } from './Updater';
import { hasCheckAtStart, setCheckAtStart, type UpdateSettings } from './updateSettings';

interface Parameters {
  formatMessage: (descriptor: MessageDescriptor) => string;
  /**
   * Called as a bare function, so a method of `Updater` must be bound beforehand or it loses
   * `this`.
   */
  checkUpdates: Updater['checkUpdates'];
  settings: UpdateSettings;
  isEnabledUpdateMenu: boolean;
}

export function createUpdatesMenu({
  formatMessage,
  checkUpdates,
  settings,
  isEnabledUpdateMenu,
}: Parameters): MenuItem {
  return {
    label: formatMessage(messageDescriptors.updates),
    enabled: isEnabledUpdateMenu,
    submenu: [
      {
        type: 'checkbox',
        label: formatMessage(terms.checkForUpdatesAtStartup),
        checked: hasCheckAtStart(settings),
        click: ({ checked }) => setCheckAtStart(settings, checked),
      },
      { label: formatMessage(terms.checkForUpdates), click: () => void checkUpdates({ showErrorInfo: true }) },
    ],
  };
}
