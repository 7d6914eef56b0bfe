import { compareStructural, reaction, runInAction } from 'mobx';

import { alwaysTrue } from '../../shared';
import { readContacts, readGroups } from '../records/readRecords';
import { toContactsSnapshot, toGroupsSnapshot } from '../store/ContactsStore';
import { type ContactsEngine, type EngineOptions, ensureFavoritesGroup, fillStore } from './engine';
import { LOCAL_TABLES } from './localTables';
import { WriteQueue } from './WriteQueue';

export type LocalEngineOptions = EngineOptions & { tables?: typeof LOCAL_TABLES };

/** One visit to the databases of this computer: it is requested once, and its pause is its end. */
export function resolveSynWithLocal({
  contactsStore,
  requestInterval,
  showError,
  hideError,
  tables = LOCAL_TABLES,
}: LocalEngineOptions): ContactsEngine {
  const writes = new WriteQueue({
    contactsStore,
    requestInterval,
    canSend: alwaysTrue,
    onFailure: showError,
    onRecovered: hideError,
  });
  const savers: (() => void)[] = [];
  /** They stay in their tables as they are, and the others go on without them. */
  const damagedRows: Record<keyof typeof tables, object[]> = { contacts: [], groups: [] };
  let isPaused = false;

  async function load<Entry>(list: keyof typeof tables, read: (rows: unknown[]) => Entry[]): Promise<Entry[]> {
    const isSound = (row: unknown) => {
      try {
        return read([row]).length === 1;
      } catch {
        return false;
      }
    };
    const rows = await tables[list].readAll();
    damagedRows[list] = rows.filter((row) => !isSound(row)) as object[];
    return read(rows.filter(isSound));
  }

  const startSaver = (list: keyof typeof tables, getRows: () => readonly object[]) =>
    reaction(
      getRows,
      (rows) =>
        writes.add({
          list,
          name: `save ${list} to DB`,
          send: () => tables[list].replaceAll([...damagedRows[list], ...rows]),
        }),
      { equals: compareStructural },
    );

  return {
    async request() {
      const [contacts, groups] = await Promise.all([load('contacts', readContacts), load('groups', readGroups)]);
      if (isPaused) return;
      runInAction(() => fillStore(contactsStore, contacts, groups));
      savers.push(
        startSaver('contacts', () => toContactsSnapshot(contactsStore)),
        startSaver('groups', () => toGroupsSnapshot(contactsStore)),
      );
      ensureFavoritesGroup(contactsStore);
    },
    async pause() {
      isPaused = true;
      for (const stop of savers.splice(0)) stop();
      if (!(await writes.finish())) throw new Error('Local contacts could not be saved');
    },
  };
}
