/*
 * Makes one request to a server and turns the way it ends into a verdict on the certificate.
 * `start` sets the request and a timeout going, and `cancel` may come from outside; whichever is
 * first settles the shared promise. `#end` then stops the others.
 */
import { type AbortableRequest, createCancelError } from '@pelora/async';
import type { ProbeSession } from '@pelora/desktop';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { deferred } from '@pelora/utils';

import type { ShellLog } from '../../utils/shellLog';
import { getVerdictByRequestError, type Verdict } from './certificateCheck';

interface Parameters {
  requestUrl: string;
  timeoutMs: number;
  session: ProbeSession;
  log: Pick<ShellLog, 'info' | 'warn'>;
}

/** One request that shows whether a server's certificate can be trusted. Its first outcome is final. */
export class ServerSslCertificateProbe {
  readonly #url: URL;
  readonly #verdict = deferred<Verdict>();
  readonly #timeout = new TimeoutRequester();
  #request: AbortableRequest<unknown> | undefined;
  #isCompleted = false;

  /** Throws when the address can't be read. */
  constructor(private readonly parameters: Parameters) {
    this.#url = new URL(parameters.requestUrl);
  }

  get hostname(): string {
    return this.#url.hostname;
  }

  get promise(): Promise<Verdict> {
    return this.#verdict.promise;
  }

  start(): void {
    const { requestUrl, timeoutMs, session, log } = this.parameters;
    const { protocol } = this.#url;
    if (protocol !== 'https:') {
      log.warn(`ssl certificate probe skipped for ${this.hostname}: ${protocol} has no certificate`);
      this.#complete('NOT_TRUSTED');
      return;
    }
    this.#request = session.request(requestUrl);
    this.#timeout.request(() => {
      log.info(`ssl certificate probe timed out for ${this.hostname}`);
      this.#complete('NOT_TRUSTED');
    }, timeoutMs);
    // The response isn't looked at: a 404 also shows that the connection was accepted.
    this.#request.promise.then(
      () => this.#complete('NO_ERROR'),
      (error: unknown) => {
        // The abort that follows a timeout or a cancel can make the request fail afterwards. That
        // would be logged as a failure of the server.
        if (this.#isCompleted) return;
        const text = error instanceof Error ? error.message : String(error);
        log.info(`ssl certificate probe failed for ${this.hostname}: ${text}`);
        this.#complete(getVerdictByRequestError(text));
      },
    );
  }

  cancel(): void {
    if (this.#isCompleted) return;
    this.parameters.log.info(`ssl certificate probe was canceled for ${this.hostname}`);
    this.#verdict.reject(createCancelError('ServerSslCertificateProbe', this.promise));
    this.#end();
  }

  #complete(verdict: Verdict): void {
    if (this.#isCompleted) return;
    this.#verdict.resolve(verdict);
    this.#end();
  }

  #end(): void {
    // Goes first, so that whatever the abort sets off finds the probe completed.
    this.#isCompleted = true;
    this.#timeout.cancelRequest();
    // There is no request when the protocol was refused, or when the probe is canceled before its
    // start.
    this.#request?.abort();
  }
}
