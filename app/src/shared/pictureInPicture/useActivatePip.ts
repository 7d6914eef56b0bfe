/*
 * Keeps the most recently opened window in state, so that closing can be triggered from either
 * side: by `autoClose` turning true, or by a window arriving while it already is.
 */
import { createDebugLogger } from '@pelora/features';
import { useCallback, useEffect, useState } from 'react';

export type PipWindow = { close: () => Promise<void>; removeListenerClose: () => void };
export type RequestPictureInPicture = (request: { video: HTMLVideoElement; onClose: () => void }) => Promise<PipWindow>;

const logError = createDebugLogger('useActivatePip').resolveDebugByMessage('error');

/** Returns what opens a video in a window of its own. While `autoClose` holds, the last such window is closed. */
export function useActivatePip(autoClose: boolean, requestPictureInPicture: RequestPictureInPicture) {
  const [opened, setOpened] = useState<PipWindow>();

  useEffect(() => {
    if (!autoClose || !opened) return;
    // A newer window may have opened while this one was closing, so the state is cleared only if
    // it still holds this one. A failed close is logged and leaves the window in state.
    opened
      .close()
      .then(() => setOpened((newest) => (newest === opened ? undefined : newest)))
      .catch(logError);
  }, [autoClose, opened]);

  // A failed request rejects to the caller and leaves the state as it was.
  return useCallback(
    async (video: HTMLVideoElement, onClose: () => void): Promise<PipWindow> => {
      const pipWindow = await requestPictureInPicture({ video, onClose });
      setOpened(pipWindow);
      return pipWindow;
    },
    [requestPictureInPicture],
  );
}
