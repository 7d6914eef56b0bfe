import type { Certificate, CertificateTrustServerApi } from '../contracts';

const nameOf = ({ origin, fingerprint256 }: Certificate) => `${origin} ${fingerprint256}`;

/** What the shell has been told to accept. It keeps no count, so a pair is withdrawn only when nobody holds it. */
export class ShellCertificates {
  readonly #told = new Map<string, { certificate: Certificate; accepted: Promise<void> }>();

  constructor(
    private readonly serverApi: CertificateTrustServerApi,
    private readonly onFailure: (error: unknown) => void,
  ) {}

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

  /** Resolves once requests to that server go through. The pair lasts until an update leaves it out. */
  confirm(certificate: Certificate): Promise<void> {
    const name = nameOf(certificate);
    const entry = this.#told.get(name) ?? { certificate, accepted: this.#send(certificate, true) };
    this.#told.set(name, entry);
    return entry.accepted;
  }

  #send({ origin, fingerprint256 }: Certificate, isConfirmed: boolean): Promise<void> {
    return this.serverApi.sendCertificateConfirmation({ origin, fingerprint256, isConfirmed }).catch(this.onFailure);
  }
}
