import { type PageMessages } from '@pelora/shell-bridge';
import { deferred } from '@pelora/utils';

import type { TrustedIpc } from '../createTrustedIpc';

interface Parameters {
  ipc: Pick<TrustedIpc, 'onPageMessage'>;
  /** Which window has to be ready. */
  name: string;
  channel: keyof PageMessages;
}

/** The resulting function waits until the page takes links. A page that is loaded anew counts as ready all the same. */
export function resolveCheckReadyToInteract({ ipc, name, channel }: Parameters): () => Promise<void> {
  const ready = deferred();
  ipc.onPageMessage(channel, (windowName) => {
    if (windowName === name) ready.resolve();
  });
  return () => ready.promise;
}
