import type { BridgeStartData } from '@pelora/shell-bridge';

import type { AppParameters } from '../createApp';
import type { DeepLinkOrchestrator } from '../deepLinks';
import type { AppExit } from '../lifecycle';
import type { SettingsStore } from '../settings';
import type { MainWindowRecord } from './createWindow';
import { openWindow } from './openWindow';

export interface MainWindowParameters extends AppParameters {
  settings: SettingsStore;
  /** The client has run before. */
  isSubsequentLaunch: boolean;
  /** Settled before the window opens. */
  bridgeStartData: Promise<BridgeStartData>;
  checkReadyToInteract: () => Promise<void>;
  deepLinkOrchestrator: DeepLinkOrchestrator;
  appExit: AppExit;
}

/** Opens the client's one window and ties the shell to it. */
export async function createMainWindow(parameters: MainWindowParameters): Promise<MainWindowRecord> {
  const opened = openWindow(parameters);
  // Menus, texts and whatever else a finished window needs are loaded while the platform opens it, which takes longer.
  const { createWindow } = await import('./createWindow');
  // Whatever is started for it now would outlive the client.
  if (opened.window.isDestroyed()) throw new Error('The main window was closed before it was ready');
  return createWindow(parameters, opened);
}
