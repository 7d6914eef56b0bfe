import { messagesDescriptors } from '@pelora/translations';

import type { Hotkey } from './AppSettingsModel';

/** The shortcuts that the settings list. Whoever acts on one registers it with the keyboard himself. */
export const HOTKEYS: readonly Hotkey[] = [
  { id: 'altA', name: 'Alt + A', description: messagesDescriptors.hotkeyAltA },
  { id: 'altF', name: 'Alt + F', description: messagesDescriptors.hotkeyAltF },
  { id: 'altH', name: 'Alt + H', description: messagesDescriptors.hotkeyAltH },
  { id: 'altL', name: 'Alt + L', description: messagesDescriptors.hotkeyAltL },
  { id: 'AltM', name: 'Alt + M', description: messagesDescriptors.hotkeyAltM },
  { id: 'AltR', name: 'Alt + R', description: messagesDescriptors.hotkeyAltR },
  { id: 'alt0', name: 'Alt + 0', description: messagesDescriptors.hotkeyAlt0 },
  { id: 'alt1', name: 'Alt + 1', description: messagesDescriptors.hotkeyAlt1 },
  { id: 'alt2', name: 'Alt + 2', description: messagesDescriptors.hotkeyAlt2 },
  { id: 'alt3', name: 'Alt + 3', description: messagesDescriptors.hotkeyAlt3 },
  { id: 'alt4', name: 'Alt + 4', description: messagesDescriptors.hotkeyAlt4 },
  { id: 'alt9', name: 'Alt + 9', description: messagesDescriptors.hotkeyAlt9 },
  { id: 'Space', name: 'Space', description: messagesDescriptors.hotkeySpace },
  { id: 'AltArrowUp', name: 'Alt + ↑', description: messagesDescriptors.hotkeyAltArrowUp },
  { id: 'AltArrowDown', name: 'Alt + ↓', description: messagesDescriptors.hotkeyAltArrowDown },
];
