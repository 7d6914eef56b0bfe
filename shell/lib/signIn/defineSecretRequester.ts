import { CANCEL_REQUEST_SECRET, REQUEST_SECRET, wrapIpcResponse } from '@pelora/shell-bridge';

import type { TrustedIpc } from '../createTrustedIpc';
import { type DeepLinkOrchestrator, SECRET_DEEP_LINK_EVENT, type SecretCallbackData } from '../deepLinks';
import { SecretRequester } from './SecretRequester';

interface Parameters {
  /** Outlives a window: a sign-in may be asked before the page of a new one is ready. */
  ipc: Pick<TrustedIpc, 'onPageMessage' | 'handlePageRequest'>;
  openExternal: (url: string) => Promise<void>;
  deepLinkOrchestrator: DeepLinkOrchestrator;
}

/** Lets the page sign in through the system browser. Returns the end of it, which gives up a pending sign-in. */
export function defineSecretRequester({ ipc, openExternal, deepLinkOrchestrator }: Parameters): () => void {
  const requester = new SecretRequester({ openExternal });
  let currentRequestId: unknown;

  ipc.handlePageRequest(REQUEST_SECRET, async (parameters) => {
    const { requestId, authorizeUrl } = (parameters ?? {}) as Record<string, unknown>;
    currentRequestId = requestId;
    try {
      return await wrapIpcResponse(requester.requestSecret({ authorizeUrl: String(authorizeUrl) }));
    } finally {
      if (currentRequestId === requestId) currentRequestId = undefined;
    }
  });
  ipc.onPageMessage(CANCEL_REQUEST_SECRET, (request) => {
    const { requestId } = (request ?? {}) as Record<string, unknown>;
    if (requestId === currentRequestId) requester.cancelRequestSecret();
  });

  const processData = (data: SecretCallbackData) => requester.processData(data);
  deepLinkOrchestrator.on(SECRET_DEEP_LINK_EVENT, processData);
  return () => {
    deepLinkOrchestrator.off(SECRET_DEEP_LINK_EVENT, processData);
    requester.cancelRequestSecret();
  };
}
