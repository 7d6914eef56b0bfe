/*
 * Answers the page's requests for a server's certificate and passes its cancellations on. A
 * request and its cancellation meet in one requester, which knows them by the request's id. What
 * the requester finds goes through a last step before it reaches the page: a certificate that
 * would need the user's confirmation is reported as valid when it is the lasting one of that host.
 * The function handed back disposes of the requester.
 */
import type { ProbeSession } from '@pelora/desktop';
import {
  CANCEL_REQUEST_SERVER_SSL_CERTIFICATE_CHECK,
  REQUEST_SERVER_SSL_CERTIFICATE_CHECK,
  wrapIpcResponse,
  type CertificateCheckAnswer,
} from '@pelora/shell-bridge';

import type { ShellLog } from '../../utils/shellLog';
import type { TrustedIpc } from '../createTrustedIpc';
import type { ConfirmedCertificates } from './confirmedCertificates';
import { ServerSslCertificateRequester } from './ServerSslCertificateRequester';

interface Parameters {
  session: ProbeSession;
  ipc: Pick<TrustedIpc, 'onPageMessage' | 'handlePageRequest'>;
  confirmedCertificates: Pick<ConfirmedCertificates, 'isLasting'>;
  log: Pick<ShellLog, 'info' | 'warn' | 'error'>;
}

/** Lets the page ask for a server's certificate. Returns the end of it, which gives up what is still asked. */
export function defineServerSslCertificateCheckHandler({
  session,
  ipc,
  confirmedCertificates,
  log,
}: Parameters): () => void {
  const requester = new ServerSslCertificateRequester(session, log);
  /** Whoever started the client has vouched for that certificate, so the user is not asked and nothing is stored. */
  const spareQuestion =
    (requestUrl: string) =>
    (answer: CertificateCheckAnswer): CertificateCheckAnswer =>
      answer.status === 'REQUIRES_CONFIRMATION' &&
      confirmedCertificates.isLasting(new URL(requestUrl).host, answer.fingerprint256)
        ? { status: 'VALID' }
        : answer;

  ipc.handlePageRequest(REQUEST_SERVER_SSL_CERTIFICATE_CHECK, (parameters, options) => {
    // A missing message is read as an empty record, so that taking fields from it cannot throw.
    const { requestUrl, requestId } = (parameters ?? {}) as Record<string, unknown>;
    // A timeout that is not a number reaches the requester as undefined.
    const { timeoutMs } = (options ?? {}) as Record<string, unknown>;
    return wrapIpcResponse(
      requester
        .request(
          { requestUrl: String(requestUrl), requestId: String(requestId) },
          { timeoutMs: typeof timeoutMs === 'number' ? timeoutMs : undefined },
        )
        .then(spareQuestion(String(requestUrl))),
    );
  });
  ipc.onPageMessage(CANCEL_REQUEST_SERVER_SSL_CERTIFICATE_CHECK, (request) => {
    // The id goes through String just as in the request, so 7 and "7" mean the same one.
    const { requestId } = (request ?? {}) as Record<string, unknown>;
    requester.cancel({ requestId: String(requestId) });
  });
  return () => requester.dispose();
}
