/*
 * Links one application state to the ports it is given, in both directions. Signals of the shell,
 * devices, calls and settings change the state through its actions, and changes of the state go
 * out to the loader and to full screen. A link is made only when the ports it needs are there, so
 * the same function serves a small set as well as a full one. All links are registered on
 * `binding`, and nothing is returned for the caller to undo.
 */
import type { AppStateCoreApi, AppStateModulePorts } from '../../application/facade/ports';
import type { PortsBinding } from '../ports/PortsBinding';
import type { AppState } from './AppStateModel';
import { bindDocumentFullscreen, bindFullscreenHotkey, bindShellFullscreen } from './bindFullscreen';
import { watchPwaDisplay } from './displayMode';

/** Screens that have a picture of their own in place of the loader's. */
const SCREENS_WITHOUT_LOADER = ['splash', 'prompt'];

/**
 * Both ports are optional in a module's ports. Required makes the caller prove that they are
 * present.
 */
type Loading = Required<Pick<AppStateModulePorts, 'mediaDevicesStore' | 'hasStartedAuthorizationService'>>;

/** Every request for camera, devices and a signed-in user has its answer, a good one or not. */
function hasLoaded({ mediaDevicesStore, hasStartedAuthorizationService }: Loading): boolean {
  const { systemDevices } = mediaDevicesStore.state;
  const { isAvatarTrackAvailable, isAvatarTrackFailed } = systemDevices.getVideoPreview();
  return (
    (isAvatarTrackAvailable || isAvatarTrackFailed) &&
    ['available', 'failed'].includes(systemDevices.getStatus()) &&
    hasStartedAuthorizationService()
  );
}

/** How the application state follows shell, document and the page's other stores, and what it does to them. */
export function bindAppState(state: AppState, ports: AppStateCoreApi, binding: PortsBinding): void {
  const { mediaDevicesStore, hasStartedAuthorizationService, hideInitialLoader, navigationStore } = ports;
  const { onChangeVisibility, onSuspendedToSleepMode, onResumedFromSleepMode } = ports;
  const { connectionStateStore, appSettingsStore, fullscreen } = ports;
  const { actionsOrchestrator, fullscreenHotKeyConditions = [] } = ports;

  // With just one of the two nothing here marks the state as loaded, and the loader then waits for
  // a screen of its own.
  if (mediaDevicesStore && hasStartedAuthorizationService) {
    binding.once(() => hasLoaded({ mediaDevicesStore, hasStartedAuthorizationService }), state.setLoaded);
  }

  if (onChangeVisibility) binding.subscribe(onChangeVisibility, state.setIsVisible);
  if (onSuspendedToSleepMode) binding.subscribe(onSuspendedToSleepMode, state.setSuspended);
  if (onResumedFromSleepMode) binding.subscribe(onResumedFromSleepMode, state.setNotSuspended);

  if (connectionStateStore) {
    binding.toggle(
      () => connectionStateStore.state.hasIncomingAvailable(),
      state.activateIncomingDialog,
      state.deactivateIncomingDialog,
    );
  }

  if (ports.syncPWA) binding.subscribe(watchPwaDisplay, state.setIsPWA);

  if (hideInitialLoader) {
    // Waits for the state and not for the devices, so it also works for a state that was loaded
    // under earlier ports.
    binding.once(
      () => state.isLoaded,
      () => hideInitialLoader(),
    );
  }
  if (hideInitialLoader && navigationStore) {
    // These screens don't wait for isLoaded, and pass true to hide the loader immediately. The
    // waits are independent of each other and of the one above, so the port can be called more
    // than once.
    for (const id of SCREENS_WITHOUT_LOADER) {
      binding.once(
        () => navigationStore.getRouteById(id)?.active ?? false,
        () => hideInitialLoader(true),
      );
    }
  }

  if (fullscreen?.type === 'document') bindDocumentFullscreen(state, binding);
  if (fullscreen?.type === 'shell') bindShellFullscreen(state, fullscreen, actionsOrchestrator, binding);
  // Goes through the state, so that whichever follower was bound above also takes the window or
  // document out of full screen.
  if (appSettingsStore) binding.whenever(() => appSettingsStore.isWorkspaceMode, state.deactivateFullscreen);
  if (actionsOrchestrator) {
    for (const condition of fullscreenHotKeyConditions) {
      bindFullscreenHotkey(state, condition, actionsOrchestrator, binding);
    }
  }
}
