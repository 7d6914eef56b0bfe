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
  let isPaused = false;

  const startSaver = (list: keyof typeof tables, getRows: () => readonly object[]) =>
    reaction(
      getRows,
      (rows) => writes.add({ list, name: `save ${list} to DB`, send: () => tables[list].replaceAll(rows) }),
      { equals: compareStructural },
    );

  return {
    async request() {
      const [contacts, groups] = await Promise.all([
        tables.contacts.readAll().then(readContacts),
        tables.groups.readAll().then(readGroups),
      ]);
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
