import { deferred } from '@pelora/utils';
import { compareStructural as isEqual } from 'mobx';

import type { ApplicationVariant } from '../../contracts/variants';
import { hasPasswords, rescuePasswords, withoutPasswords } from '../../credentials/connectionCredentials';
import type { StoredConnectionSettings } from '../../preferences/connectionSettings';
import { isPlainObject } from '../checks';
import {
  ENVELOPE,
  isJournalName,
  parseStorageEnvelope,
  parseStorageJournal,
  type PreferencesData,
  type PreferencesEnvelope,
  type PreferencesJournal,
} from './records';
import type { StoragePlatform } from './storagePlatform';

/** How long, in ms, a write of another tab may take to show. After that the note is taken to be wrong. */
const PROPAGATION_LIMIT = 1000;

/** The envelope and the journals as they stand in the storage. Passwords found in them go to the credential store. */
export class StoredRecords {
  constructor(
    private readonly variant: ApplicationVariant,
    private readonly platform: StoragePlatform,
  ) {}

  /** With `mustBeRewritten` the stored text is of the older format, or holds a password. */
  readEnvelope(generation: number): { envelope: PreferencesEnvelope; mustBeRewritten: boolean } {
    const stored = parseStorageEnvelope(this.platform.preferences.read(ENVELOPE), this.variant, generation);
    const mustBeRewritten = stored.formatVersion !== 2 || hasPasswords(stored.data.connectionSettings ?? {});
    return { envelope: { ...stored, data: this.withoutPasswords(stored.data) }, mustBeRewritten };
  }

  listJournalNames(): string[] {
    return this.platform.preferences.listNames().filter(isJournalName).toSorted();
  }

  /** In the order of their names. */
  readJournals({ generation, revision }: PreferencesEnvelope): Map<string, PreferencesJournal & { stored: unknown }> {
    const journals = new Map<string, PreferencesJournal & { stored: unknown }>();
    for (const name of this.listJournalNames()) {
      const stored = this.platform.preferences.read(name);
      if (stored === undefined) continue;
      const journal = parseStorageJournal(stored, this.variant, generation, revision);
      const baseline = mapConnectionSettings(journal.baseline, withoutPasswords);
      journals.set(name, { ...journal, baseline, data: this.withoutPasswords(journal.data), stored });
    }
    return journals;
  }

  removeUnchanged(name: string, stored: unknown): void {
    const { preferences } = this.platform;
    if (isEqual(preferences.read(name), stored)) preferences.remove(name);
  }

  withoutPasswords(data: PreferencesData): PreferencesData {
    return mapConnectionSettings(data, (settings) => rescuePasswords(settings, this.platform.credentials));
  }

  /** To be run under the commit lock: `change` sees the envelope that the last holder wrote, and so will the next. */
  async inOrder<Result>(change: () => Result): Promise<Result> {
    const { revisionNote } = this.platform;
    const noted = (await revisionNote.read()) ?? 0;
    await this.#waitForRevision(noted);
    try {
      return change();
    } finally {
      const revision = this.#peekRevision();
      if (revision !== undefined && revision !== noted) await revisionNote.write(revision);
    }
  }

  async #waitForRevision(wanted: number): Promise<void> {
    const hasArrived = () => (this.#peekRevision() ?? wanted) >= wanted;
    if (hasArrived()) return;
    const { promise, resolve } = deferred();
    const timer = setTimeout(resolve, PROPAGATION_LIMIT);
    const unsubscribe = this.platform.preferences.subscribe(() => hasArrived() && resolve());
    await promise;
    clearTimeout(timer);
    unsubscribe();
  }

  /** What is wrong with the envelope is for its reader to tell. */
  #peekRevision(): number | undefined {
    try {
      const envelope = this.platform.preferences.read(ENVELOPE);
      return isPlainObject(envelope) && typeof envelope.revision === 'number' ? envelope.revision : undefined;
    } catch {
      return undefined;
    }
  }
}

function mapConnectionSettings(
  data: PreferencesData,
  change: (settings: StoredConnectionSettings) => StoredConnectionSettings,
): PreferencesData {
  return data.connectionSettings ? { ...data, connectionSettings: change(data.connectionSettings) } : data;
}
