import { throwErrors } from '@pelora/async';
import { createDeferred } from '@pelora/framework';

import type { PictureInPictureNative, PictureInPictureRequester } from '../../application/facade/kernelModules';

/** Opens videos in windows of their own. Of several requests for one video, only the newest may close the window. */
export function createPictureInPictureRequester(native?: PictureInPictureNative): PictureInPictureRequester {
  const newest = new WeakMap<HTMLVideoElement, symbol>();
  /** One for each window that is open or on its way, and still of interest to whoever asked for it. */
  const cancels = new Set<() => Promise<void>>();

  return {
    async request({ video, onClose }) {
      if (!native) throw new Error('requestPictureInPicture is not supported');
      const own = Symbol('picture in picture');
      newest.set(video, own);
      const canceled = createDeferred<never>();
      let handle: Awaited<ReturnType<PictureInPictureNative>> | undefined;
      let closing: Promise<void> | undefined;

      const close = async () => {
        if (newest.get(video) !== own) return;
        closing ??= handle?.close().finally(() => (closing = undefined));
        await closing;
      };
      const removeListenerClose = () => {
        cancels.delete(cancel);
        handle?.removeListenerClose();
      };
      const cancel = () => {
        removeListenerClose();
        canceled.reject(new Error('Picture-in-picture request canceled'));
        return close();
      };
      const open = async () => {
        handle = await native(video, () => {
          if (!cancels.has(cancel)) return;
          removeListenerClose();
          onClose();
        });
        // The browser can't be stopped halfway: a window that nobody wants any more opens, and closes at once.
        if (!cancels.has(cancel)) await cancel();
      };

      cancels.add(cancel);
      try {
        await Promise.race([open(), canceled.promise]);
      } catch (error) {
        cancels.delete(cancel);
        throw error;
      }
      return { close, removeListenerClose };
    },

    async stop() {
      const results = await Promise.allSettled([...cancels].map((cancel) => cancel()));
      const errors = results.flatMap((result): unknown[] => (result.status === 'rejected' ? [result.reason] : []));
      throwErrors(errors, 'Unable to close picture-in-picture');
    },
  };
}
