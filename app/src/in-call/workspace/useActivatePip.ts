/*
 * Opens picture-in-picture windows for a view and lets only the newest activation count. An
 * activation starts an operation, awaits its window and then registers the handle or, if it was
 * overtaken meanwhile, closes the window and throws a cancel error. A registered handle leaves the
 * map when its window reports a close or when the view goes.
 */
import { createDebugLogger } from '@pelora/features';
import { createOperationCanceledError, OperationRelevance } from '@pelora/framework';
import { useEffect, useMemo } from 'react';

import type { PipWindow, RequestPictureInPicture } from '../../shared';

export type ActivatePipOptions = {
  requestPictureInPicture: RequestPictureInPicture;
  onPipOpened?: () => void;
  /** Not called for a window that goes with its view. */
  onPipClosed?: () => void;
};

const logError = createDebugLogger('useActivatePip').resolveDebugByMessage('error');

/**
 * `??=` keeps the first closing promise and gives it to later callers, so the window itself is
 * asked once, even if that close was rejected.
 */
function closingOnce(opened: PipWindow): PipWindow {
  let closing: Promise<void> | undefined;
  let isListening = true;
  return {
    close: () => (closing ??= opened.close()),
    removeListenerClose: () => {
      if (isListening) opened.removeListenerClose();
      isListening = false;
    },
  };
}

class PipWindows {
  readonly #operations = new OperationRelevance();
  /**
   * Being in this map means that the window's close hasn't been handled yet.
   */
  readonly #open = new Map<PipWindow, () => void>();

  constructor(private readonly request: RequestPictureInPicture) {}

  async open(video: HTMLVideoElement, onWindowClosed: () => void, onPipClosed?: () => void): Promise<PipWindow> {
    const id = this.#operations.startOperation();
    let handle: PipWindow | undefined = undefined;
    const onClose = () => {
      // `delete` gives false for a handle that is gone, so a repeated close event ends here. So
      // does one that comes before the window is registered.
      if (!handle || !this.#open.delete(handle)) return;
      handle.removeListenerClose();
      if (!this.#operations.hasCurrent(id)) return;
      onWindowClosed();
      onPipClosed?.();
    };
    handle = closingOnce(await this.request({ video, onClose }));
    if (!this.#operations.hasCurrent(id)) {
      handle.removeListenerClose();
      // Awaited, so the caller gets the cancel error only after the overtaken window has closed.
      await handle.close();
      throw createOperationCanceledError();
    }
    this.#open.set(handle, onWindowClosed);
    return handle;
  }

  closeAll(): void {
    // Comes first so that a request still under way counts as overtaken, and `open` closes its
    // window on arrival.
    this.#operations.cancelOperations();
    for (const [handle, onWindowClosed] of this.#open) {
      handle.removeListenerClose();
      handle.close().catch(logError);
      onWindowClosed();
    }
    this.#open.clear();
  }
}

/** Returns what floats a video. A window that comes too late is closed at once, and none outlives the view. */
export function useActivatePip({ requestPictureInPicture, onPipOpened, onPipClosed }: ActivatePipOptions) {
  // A new request function makes a new instance, and the effect's cleanup closes the windows of
  // the old one. Callers should therefore pass a stable function.
  const windows = useMemo(() => new PipWindows(requestPictureInPicture), [requestPictureInPicture]);
  useEffect(() => () => windows.closeAll(), [windows]);
  return async (video: HTMLVideoElement, onWindowClosed: () => void): Promise<PipWindow> => {
    const handle = await windows.open(video, onWindowClosed, onPipClosed);
    onPipOpened?.();
    return handle;
  };
}
