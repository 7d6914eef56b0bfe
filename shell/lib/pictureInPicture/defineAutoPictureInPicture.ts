/*
 * Works out whether the window counts as shown and hands that, the call status and the page's
 * target to one `PictureInPictureUpdater`. Visibility and minimising are tracked as two flags, fed
 * by window events and by `setWindowVisibility`; the updater gets their combination. Messages from
 * the page are checked before they are passed on, and a bad one is logged and changes nothing.
 */
import type { ShellWindow } from '@pelora/desktop';
import { CALL_STATUS, type PictureInPictureTarget, SET_AUTO_PICTURE_IN_PICTURE_TARGET } from '@pelora/shell-bridge';
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { OsInfo } from '../../utils/osInfo';
import type { ShellLog } from '../../utils/shellLog';
import type { TrustedIpc } from '../createTrustedIpc';
import { PictureInPictureUpdater } from './PictureInPictureUpdater';

/**
 * Inclusive: an id of 256 characters passes, one of 257 does not.
 */
const MAX_ID_LENGTH = 256;

interface Parameters {
  window: ShellWindow;
  ipc: Pick<TrustedIpc, 'onPageMessage'>;
  log: Pick<ShellLog, 'warn'>;
  osInfo: Pick<OsInfo, 'isMac'>;
}

export interface AutoPictureInPicture {
  /** For whoever shows and hides the window: the window's own events may come late. */
  setWindowVisibility(isVisible: boolean): void;
  /** Closes the floating window. */
  dispose(): void;
}

/** During a call, the video that the page names floats on the screen while the window is in the background. */
export function defineAutoPictureInPicture({ window, ipc, log, osInfo }: Parameters): AutoPictureInPicture {
  const { page } = window;
  const pendingHideCheck = new TimeoutRequester();
  // May differ from what the window says: `setWindowVisibility(false)` clears it even if the
  // window was merely minimised.
  let isVisible = window.isVisible();
  let isMinimized = window.isMinimized();
  let isDisposed = false;
  const updater = new PictureInPictureUpdater(page, log, isVisible && !isMinimized);
  const isGone = () => isDisposed || window.isDestroyed() || page.isDestroyed();

  function setVisible(value: boolean) {
    // Definite news replaces the check that was still waiting, so that it cannot overrule this
    // later.
    pendingHideCheck.cancelRequest();
    isVisible = value;
    updater.setWindowShown(isVisible && !isMinimized);
  }
  function setMinimized(value: boolean) {
    isMinimized = value;
    updater.setWindowShown(isVisible && !isMinimized);
  }
  // Elsewhere than on macOS the event is taken at its word. On macOS, if the window still says it
  // is visible, the decision waits for a timeout.
  function handleHide() {
    pendingHideCheck.cancelRequest();
    if (isGone()) return;
    // macOS says "hidden" of a window behind others too, before it takes the focus away.
    const isEarly = osInfo.isMac && window.isVisible();
    if (!isEarly) setVisible(false);
    else
      pendingHideCheck.request(() => {
        // Asked afresh, since window or page may have gone meanwhile. A window that is still
        // visible and focused stays shown.
        if (!isGone() && (!window.isVisible() || !window.isFocused())) setVisible(false);
      }, 0);
  }

  const removals = [
    window.on('show', () => setVisible(true)),
    window.on('hide', handleHide),
    window.on('minimize', () => setMinimized(true)),
    window.on('restore', () => {
      // On a desktop without a tray the window was minimised when it should have been hidden.
      isVisible ||= window.isVisible();
      // Has to follow the line above, as it passes on both flags: with `isVisible` still false the
      // updater would be told that the restored window is in the background.
      setMinimized(false);
    }),
    page.on('media-started-playing', () => updater.scheduleUpdate()),
    page.on('start-loading', () => updater.resetSession()),
  ];

  ipc.onPageMessage(CALL_STATUS, (status) => {
    if (isDisposed) return;
    const { isCallActive } = (status ?? {}) as Record<string, unknown>;
    if (typeof isCallActive === 'boolean') updater.setCallActive(isCallActive);
    else log.warn('blocked invalid automatic picture-in-picture call status');
  });
  ipc.onPageMessage(SET_AUTO_PICTURE_IN_PICTURE_TARGET, (target) => {
    if (isDisposed) return;
    // Null or undefined clears the target. A valid one is copied field by field, so anything else
    // the page sent stays behind.
    if (target == null) updater.setTarget(undefined);
    else if (isTarget(target)) updater.setTarget({ testId: target.testId, streamId: target.streamId });
    else log.warn('blocked invalid automatic picture-in-picture target');
  });

  return {
    setWindowVisibility(value) {
      if (!isGone()) setVisible(value);
    },
    dispose() {
      if (isDisposed) return;
      // Set first, because the two message handlers are not among `removals` and fall silent
      // through this flag alone.
      isDisposed = true;
      pendingHideCheck.cancelRequest();
      // Before the updater is disposed, so that no listener calls it afterwards.
      for (const remove of removals) remove();
      updater.dispose();
    },
  };
}

function isTarget(value: unknown): value is PictureInPictureTarget {
  // The caller has ruled out null, on which this would throw. A string or number merely yields
  // undefined ids and is refused.
  const { testId, streamId } = value as Record<string, unknown>;
  return [testId, streamId].every((id) => typeof id === 'string' && id.length > 0 && id.length <= MAX_ID_LENGTH);
}
