import type { CertificateError } from '../platform/application';
import { EXPIRED, readCertificate } from './certificates';
import type { ProtocolSession } from './devToolsPipe';
import { passWarningPage } from './warningPage';

/** How long a server may be silent before it counts as away, in ms. The page waits meanwhile. */
const AWAY_AFTER = 3000;

export interface GateSurroundings {
  /** Host and port of a server that was started with the client. */
  ownServer?: string;
  accepts(error: CertificateError): boolean;
  withHiddenPage(use: (page: ProtocolSession) => Promise<void>): Promise<void>;
  report(error: unknown): void;
}

/**
 * Decides which servers with an untrusted certificate the page reaches.
 *
 * Of a request that failed on a certificate the browser names only the address. A look at the server over another
 * connection proves nothing, since an impostor can show each its own certificate. So such a request is refused, and the
 * browser is made to hold an exception for the accepted certificate, which it then checks on every connection itself.
 */
export class CertificateGate {
  readonly #admitted = new Set<string>();
  readonly #attempts = new Map<string, Promise<void>>();

  constructor(private readonly surroundings: GateSurroundings) {}

  async admit(host: string): Promise<void> {
    const url = `https://${host}/`;
    if (!URL.canParse(url) || new URL(url).host !== host || this.#isOwn(host)) return;
    this.#admitted.add(host);
    if (!(await readCertificate(url, AWAY_AFTER))) return;
    // One that is under way may have been decided already, and otherwise than it would be now.
    await this.#attempts.get(host);
    await this.#attempt(host);
  }

  /** Whether a request that failed on its server's certificate may go on. */
  async judge(url: string, errorType: string): Promise<boolean> {
    const { host } = new URL(url);
    if (this.#admitted.has(host)) {
      // For the next request.
      await this.#attempt(host);
      return false;
    }
    const certificate = await readCertificate(url);
    if (!certificate) return false;
    const { fingerprint256, verdict } = certificate;
    const error = verdict === EXPIRED ? EXPIRED : `net::${errorType.replace(/^net::/, '')}`;
    return this.surroundings.accepts({ url, error, certificate: { fingerprint256 } }) && this.#isOwn(host);
  }

  /** No network lies between the client and this server, so both connections meet the same one. */
  #isOwn(host: string): boolean {
    return host === this.surroundings.ownServer && host.startsWith('127.0.0.1:');
  }

  #attempt(host: string): Promise<void> {
    const { accepts, report, withHiddenPage } = this.surroundings;
    const attempt =
      this.#attempts.get(host) ??
      withHiddenPage((page) => passWarningPage(page, `https://${host}/`, accepts))
        .catch(report)
        .finally(() => this.#attempts.delete(host));
    this.#attempts.set(host, attempt);
    return attempt;
  }
}
