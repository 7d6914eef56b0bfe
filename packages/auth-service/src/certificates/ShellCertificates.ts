import { createDebugLogger } from '@pelora/features';
import { observable, runInAction } from 'mobx';

import type { Certificate, CertificateTrustServerApi } from '../contracts';
import { toServerHost } from './serverHost';

const log = createDebugLogger('CertificateTrustManager: ShellCertificates');

const nameOf = ({ origin, fingerprint256 }: Certificate) => `${origin} ${fingerprint256}`;

/** What the shell has been told to accept. It keeps no count, so a pair is withdrawn only when nobody holds it. */
export class ShellCertificates {
  readonly #told = new Map<string, { certificate: Certificate; accepted: Promise<void> }>();
  /** Those that the browser is still getting to know. */
  readonly #pending = observable.set<Certificate>([], { deep: false });

  constructor(private readonly serverApi: CertificateTrustServerApi) {}

  /** Tells the shell what differs from the last list. */
  update(held: readonly Certificate[]): void {
    const names = new Set(held.map(nameOf));
    for (const certificate of held) void this.confirm(certificate);
    for (const [name, { certificate }] of this.#told) {
      if (names.has(name)) continue;
      this.#told.delete(name);
      void this.#send(certificate, false);
    }
  }

  /** Observable. Until it is over, the browser may refuse a request to that server. */
  hasPending(serverUrl: string): boolean {
    return [...this.#pending].some(({ origin }) => origin === toServerHost(serverUrl));
  }

  /** For one that the shell has been told of: resolves once requests to that server go through. */
  async settle(certificate: Certificate): Promise<void> {
    await this.#told.get(nameOf(certificate))?.accepted;
  }

  /** Resolves once requests to that server go through. The pair lasts until an update leaves it out. */
  confirm(certificate: Certificate): Promise<void> {
    const name = nameOf(certificate);
    const entry = this.#told.get(name) ?? { certificate, accepted: this.#introduce(certificate) };
    this.#told.set(name, entry);
    return entry.accepted;
  }

  async #introduce(certificate: Certificate): Promise<void> {
    runInAction(() => this.#pending.add(certificate));
    await this.#send(certificate, true);
    runInAction(() => this.#pending.delete(certificate));
  }

  #send({ origin, fingerprint256 }: Certificate, isConfirmed: boolean): Promise<void> {
    return this.serverApi
      .sendCertificateConfirmation({ origin, fingerprint256, isConfirmed })
      .catch((error: unknown) => log('failed to hand certificate trust to the shell:', error));
  }
}
