/*
 * Runs certificate checks for the page and files them by request id, so that one can be canceled
 * while others go on. Certificates arrive through a listener on the session, apart from the
 * outcome of the requests; `request` joins the two into one answer.
 */
import { isCancelError } from '@pelora/async';
import type { ProbeSession } from '@pelora/desktop';
import type {
  CertificateCheckAnswer,
  CertificateCheckOptions,
  CertificateCheckParameters,
  RequestIdentity,
} from '@pelora/shell-bridge';

import type { ShellLog } from '../../utils/shellLog';
import { normalizeCertificateVerification } from './certificateCheck';
import { ServerSslCertificateProbe } from './ServerSslCertificateProbe';

const TIMEOUT_MS = 10_000;

/** Finds out for the page whether servers can be trusted, several at a time. */
export class ServerSslCertificateRequester {
  /** By host name, the certificate seen last. */
  readonly #verifiedFingerprints = new Map<string, string>();
  /**
   * By request id, since the same server may be checked twice at once.
   */
  readonly #probesInProgress = new Map<string, ServerSslCertificateProbe>();
  readonly #stopListening: () => void;

  constructor(
    private readonly session: ProbeSession,
    private readonly log: Pick<ShellLog, 'info' | 'warn' | 'error'>,
  ) {
    this.#stopListening = session.onCertificate(({ hostname, fingerprint256, verificationResult }) => {
      log.info(`ssl certificate of ${hostname} was verified as ${verificationResult}`);
      this.#verifiedFingerprints.set(hostname, fingerprint256);
    });
  }

  /** Rejects only when it is cancelled. */
  async request(
    { requestUrl, requestId }: CertificateCheckParameters & RequestIdentity,
    { timeoutMs = TIMEOUT_MS }: CertificateCheckOptions = {},
  ): Promise<CertificateCheckAnswer> {
    const { session, log } = this;
    let probe: ServerSslCertificateProbe | undefined;
    try {
      probe = new ServerSslCertificateProbe({ requestUrl, timeoutMs, session, log });
      this.#probesInProgress.set(requestId, probe);
      probe.start();
      const verdict = await probe.promise;
      // Read after the verdict, because the certificate is reported while the request is under
      // way.
      const fingerprint256 = this.#verifiedFingerprints.get(probe.hostname);
      const answer = normalizeCertificateVerification({ verdict, fingerprint256 });
      log.info(`ssl certificate check result for ${probe.hostname}: ${answer.status}`);
      return answer;
    } catch (error) {
      // A cancel is passed on to the caller. Other errors become an answer: `conf.example` has no
      // scheme, so the probe's constructor throws and the page gets `REJECTED`.
      if (isCancelError(error)) throw error;
      log.error(`ssl certificate check failed: ${String(error)}`);
      return { status: 'REJECTED' };
    } finally {
      // If a newer probe has taken over the id, the older one must not remove it.
      if (this.#probesInProgress.get(requestId) === probe) this.#probesInProgress.delete(requestId);
    }
  }

  cancel({ requestId }: RequestIdentity): void {
    this.#probesInProgress.get(requestId)?.cancel();
  }

  cancelAll(): void {
    // The entries outlast this loop: a rejection reaches the `finally` of `request` only after the
    // current code has run.
    for (const probe of this.#probesInProgress.values()) probe.cancel();
  }

  dispose(): void {
    this.cancelAll();
    this.#stopListening();
  }
}
