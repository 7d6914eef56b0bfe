import { type PageMessages } from '@pelora/shell-bridge';
import { deferred } from '@pelora/utils';

import type { TrustedIpc } from '../createTrustedIpc';

interface Parameters {
  ipc: Pick<TrustedIpc, 'onPageMessage'>;
  /** Which window has to be ready. */
  name: string;
  channel: keyof PageMessages;
}

/** Whether the page takes links. One that is loaded anew counts as ready all the same, one that has crashed doesn't. */
export function resolveCheckReadyToInteract({ ipc, name, channel }: Parameters) {
  let ready = deferred();
  let isReady = false;
  ipc.onPageMessage(channel, (windowName) => {
    if (windowName !== name) return;
    isReady = true;
    ready.resolve();
  });
  return {
    /** Waits until it does. */
    checkReadyToInteract: () => ready.promise,
    onPageCrashed() {
      if (isReady) ready = deferred();
      isReady = false;
    },
  };
}
