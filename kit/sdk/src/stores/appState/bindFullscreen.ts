/*
 * Keeps `screenFull.active` in step with what really fills the screen. With a shell the state
 * leads and the window obeys. With a document both can lead: state changes are sent as requests,
 * and the document's events and refusals are written back to the state. The hot key changes only
 * the state and leaves the rest to whichever follower is bound.
 */
import { createFeatureLogger } from '@pelora/features';
import {
  cancelFullScreen,
  hasActiveFullScreen,
  offFullScreenChange,
  onFullScreenChange,
  requestFullScreen,
} from '@pelora/utils';

import type { FullscreenPort, KernelKeyboard } from '../../application/facade/ports';
import type { PortsBinding } from '../ports/PortsBinding';
import type { AppState } from './AppStateModel';

const logDocument = createFeatureLogger('defineSyncStoreScreenFullActionWithDocumentState');
const logHotkey = createFeatureLogger('resolveHotKeyFullScreenMode');

type ShellFullscreen = Extract<FullscreenPort, { type: 'shell' }>;

/** The window follows the state, and Escape leads back. */
export function bindShellFullscreen(
  state: AppState,
  shell: ShellFullscreen,
  keyboard: KernelKeyboard | undefined,
  binding: PortsBinding,
): void {
  const isActive = () => state.screenFull.active;
  if (keyboard) {
    // Escape is held only while full screen is active, which leaves the key to others the rest of
    // the time.
    binding.holdKey(isActive, (handler) => keyboard.setEscapeNextAction(handler), state.deactivateFullscreen);
  }
  binding.toggle(
    isActive,
    () => shell.activateFullscreenMode(),
    () => shell.deactivateFullscreenMode(),
  );
}

/** State and document follow each other: the user can leave full screen without us. */
export function bindDocumentFullscreen(state: AppState, binding: PortsBinding): void {
  // Reads the document instead of trusting the event or the request, so the state ends up right
  // whatever caused the call.
  const followDocument = binding.whileBound(() => {
    if (hasActiveFullScreen()) state.activateFullscreen();
    else state.deactivateFullscreen();
  });
  onFullScreenChange(followDocument);
  // Removal needs the very function that was added, hence the shared constant.
  binding.own(() => offFullScreenChange(followDocument));

  // A refused request may bring no change event. If the state says true and the document never
  // entered, reading the document here sets it back to false.
  const attempt = (change: () => Promise<void>) => {
    change().catch((error: unknown) => {
      logDocument('error', error);
      followDocument();
    });
  };
  // When the user leaves by themselves, the event has set the state to false and this asks the
  // document to leave again. Should that be refused, `attempt` only logs it and reads the document
  // once more.
  binding.toggle(
    () => state.screenFull.active,
    () => attempt(() => requestFullScreen(document.documentElement)),
    () => attempt(cancelFullScreen),
  );
}

/** Alt+F, while one of the conditions holds. */
export function bindFullscreenHotkey(
  state: AppState,
  condition: () => boolean,
  keyboard: KernelKeyboard,
  binding: PortsBinding,
): void {
  // Each condition gets its own registration. The handler looks at the state when the key is
  // pressed, so it can serve for entering and for leaving.
  binding.holdKey(
    condition,
    (handler) => {
      logHotkey('start');
      const removeHandler = keyboard.setKeyAltFUpNextAction(handler);
      return () => {
        logHotkey('stop');
        removeHandler();
      };
    },
    () => (state.screenFull.active ? state.deactivateFullscreen() : state.activateFullscreen()),
  );
}
