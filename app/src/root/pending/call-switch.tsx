import type { ComponentType } from 'react';

import type { Needs } from '../parts';
import { Nothing } from './standIns';

/** Without a call there is nothing to ask before the window closes or the client ends. */
export function createCallSwitch({
  effect,
  shellApi,
  appSettingsState,
}: Needs<'effect' | 'shellApi' | 'appSettingsState'>): ComponentType {
  effect(() =>
    shellApi.onClosingWindow(() =>
      appSettingsState.isMinimizeOnClose ? shellApi.sendHideToTray() : shellApi.sendQuitApp(),
    ),
  );
  effect(() => shellApi.onQuitApp(() => shellApi.sendQuitApp()));
  return Nothing;
}
