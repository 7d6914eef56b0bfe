/*
 * Keeps confirmed certificates in an IndexedDB database, so that they outlast the page. Reads and
 * writes use the database that the connection holds, so `open` has to come first.
 */
import { openDB } from 'idb';

import type { CertificateTrustStorageApi, RegularCertificate } from '../contracts';
import { DatabaseConnection } from '../DatabaseConnection';

export const TRUST_DATABASE_NAME = 'db-certificate-trust';
const STORE_NAME = 'certificate-trust';

/** One host and fingerprint for each profile. Neither is a secret. */
export class CertificateTrustStorage implements CertificateTrustStorageApi {
  readonly #connection = new DatabaseConnection({
    notOpen: 'Certificate trust storage is not open',
    overtaken: 'Certificate trust storage open cancelled',
  });

  open(): Promise<void> {
    return this.#connection.open(() =>
      openDB(TRUST_DATABASE_NAME, 1, {
        // The profile is the key, so a second `put` for the same profile replaces its first
        // record.
        upgrade: (database) => void database.createObjectStore(STORE_NAME, { keyPath: 'profileId' }),
      }),
    );
  }

  close(): void {
    this.#connection.close();
  }

  async getAll(): Promise<RegularCertificate[]> {
    return this.#connection.database.getAll(STORE_NAME);
  }

  async put(record: RegularCertificate): Promise<void> {
    await this.#connection.database.put(STORE_NAME, record);
  }

  async delete(profileIds: readonly string[]): Promise<void> {
    if (profileIds.length === 0) return;
    // One transaction removes all of them or none. Its `done` is awaited along with the deletions,
    // so that a failure of either reaches the caller.
    const { store, done } = this.#connection.database.transaction(STORE_NAME, 'readwrite');
    await Promise.all([...profileIds.map((profileId) => store.delete(profileId)), done]);
  }
}
