/*
 * Covers the start of the app before the workspace is usable: loading the setup wizard early,
 * skipping it when the settings are already provisioned, and asking for a display name after a
 * deep link. The functions share the mode in appSettingsState and leave it through
 * appSettingsCommands.
 */
import type { ComponentType } from 'react';

import { createDebugLogger } from '@pelora/features';

import { DisplayNameFormOverlay, isProvisioned } from '../../first-run';
import { createLateView } from '../../shared';
import type { Needs } from '../parts';

const logFailure = createDebugLogger('first run').resolveDebugByMessage('failed to change the mode');

const loadScreens = () => import('../../first-run/late');

/** The very first start shows nothing before these screens, so they are on their way while the rest is made. */
export function fetchInitialSetup({ appSettingsState }: Needs<'appSettingsState'>): void {
  if (appSettingsState.isInitialSetupMode) loadScreens().catch(() => {}); // Whoever needs them loads them again.
}

/**
 * Checks once, at the call, and doesn't watch for later changes, so the connection settings must
 * be filled in before it runs. Outside the initial setup mode it does nothing. A rejected mode
 * change ends in the debug log.
 */
export function switchToWorkspaceWhenProvisioned({
  appSettingsState,
  appSettingsCommands,
  connectionSettingsStore,
  shellApi,
}: Needs<'appSettingsState' | 'appSettingsCommands' | 'connectionSettingsStore' | 'shellApi'>): void {
  if (appSettingsState.isInitialSetupMode && isProvisioned(connectionSettingsStore, shellApi.configORMA?.settings))
    appSettingsCommands.setWorkspaceMode().catch(logFailure);
}

export function createInitialSetup(
  parts: Needs<
    | 'withInitialSetupGuard'
    | 'connectionSettingsStore'
    | 'profileCheckPorts'
    | 'appSettingsCommands'
    | 'actionsOrchestrator'
    | 'shellApi'
    | 'configuration'
    | 'SERVER_ADDRESS'
  >,
): ComponentType {
  // The core API and the ports are created once per load, outside the returned component, so a new
  // render of the wizard receives the same objects and doesn't start over with fresh ones.
  const load = async () => {
    const { InitialSetupWizard, InitialSetupWizardCoreApi } = await loadScreens();
    const coreApi = new InitialSetupWizardCoreApi({
      connectionSettingsStore: parts.connectionSettingsStore,
      // In an ordinary browser the page has come from its server.
      initialServerUrl: parts.SERVER_ADDRESS || (parts.shellApi.isMocked ? location.host : ''),
      // The void operator makes the callback return nothing, so the wizard can't wait for the
      // change of mode, and a rejection is handled right here.
      setWorkspaceMode: () => void parts.appSettingsCommands.setWorkspaceMode().catch(logFailure),
    });
    const ports = { ...parts.profileCheckPorts, coreApi };
    return () => (
      <InitialSetupWizard
        ports={ports}
        actionsOrchestrator={parts.actionsOrchestrator}
        productName={parts.configuration.NAME ?? ''}
      />
    );
  };
  // Loading waits for the first use, but in the initial setup mode fetchInitialSetup can have
  // started the same import earlier.
  return parts.withInitialSetupGuard(createLateView(load, { fetch: 'first-use' }));
}

export function createDisplayNameOverlay({
  appSettingsState,
  appSettingsCommands,
  mediaDevicesStore,
  connectionSettingsStore,
  actionsOrchestrator,
}: Needs<
  'appSettingsState' | 'appSettingsCommands' | 'mediaDevicesStore' | 'connectionSettingsStore' | 'actionsOrchestrator'
>): ComponentType {
  // A failed device request counts as finished just like a successful one, so a user without a
  // working camera or microphone is still asked for a name. With another status the overlay stays
  // hidden.
  const hasShown = () =>
    appSettingsState.isDeepLinkMode &&
    ['available', 'failed'].includes(mediaDevicesStore.state.systemDevices.getStatus());
  return () => (
    <DisplayNameFormOverlay
      hasShown={hasShown}
      connectionSettingsStore={connectionSettingsStore}
      actionsOrchestrator={actionsOrchestrator}
      onFinish={() => appSettingsCommands.setWorkspaceMode()}
      onCancel={() => appSettingsCommands.setInitialSetupMode()}
    />
  );
}
