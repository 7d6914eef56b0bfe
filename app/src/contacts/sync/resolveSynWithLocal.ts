import { TimeoutRequester } from '@pelora/timeout-requester';
import { compareStructural, reaction, runInAction } from 'mobx';

import { alwaysTrue } from '../../shared';
import { readContacts, readGroups } from '../records/readRecords';
import { type ContactRecord, type GroupRecord, toContactsSnapshot, toGroupsSnapshot } from '../store/ContactsStore';
import {
  type ContactsEngine,
  type EngineOptions,
  ensureFavoritesGroup,
  fillStore,
  UnsavedContactsError,
} from './engine';
import { changeRows } from './listChanges';
import { LOCAL_TABLES } from './localTables';
import { WriteQueue } from './WriteQueue';

type Entries = (ContactRecord | GroupRecord)[];

export type LocalEngineOptions = EngineOptions & { tables?: typeof LOCAL_TABLES };

/**
 * In ms. A full disk leaves damaged files, to which the browser still writes. It finds that out when it opens them anew, some
 * seconds after their last use, and then begins with empty ones.
 */
const REOPENING_TIME = 5000;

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
  const check = new TimeoutRequester();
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

  const lists = {
    contacts: () => toContactsSnapshot(contactsStore),
    groups: () => toGroupsSnapshot(contactsStore),
  };

  function save(list: keyof typeof tables, before: Entries, after: Entries) {
    const all = [...damagedRows[list], ...after];
    writes.add({
      list,
      name: `save ${list} to DB`,
      async send() {
        // One that is found empty has been lost by the browser.
        await tables[list].replaceAll((rows) => (rows.length === 0 ? all : changeRows(rows, before, after)));
        if (!isPaused) check.request(() => void saveWhatIsLost(), REOPENING_TIME);
      },
    });
  }

  async function saveWhatIsLost() {
    const isLost = async (list: keyof typeof tables) =>
      lists[list]().length > 0 && (await tables[list].readAll().catch(() => [])).length === 0;
    const [hasLostContacts, hasLostGroups] = await Promise.all([isLost('contacts'), isLost('groups')]);
    if (isPaused) return;
    if (hasLostContacts) saveAgain('contacts');
    if (hasLostGroups) saveAgain('groups');
  }

  function saveAgain(list: keyof typeof tables) {
    const entries = lists[list]();
    save(list, entries, entries);
  }

  const startSaver = (list: keyof typeof tables) =>
    reaction<Entries>(lists[list], (after, before) => save(list, before, after), { equals: compareStructural });

  return {
    async request() {
      const [contacts, groups] = await Promise.all([load('contacts', readContacts), load('groups', readGroups)]);
      if (isPaused) return;
      runInAction(() => fillStore(contactsStore, contacts, groups));
      savers.push(startSaver('contacts'), startSaver('groups'));
      ensureFavoritesGroup(contactsStore);
    },
    async pause() {
      isPaused = true;
      check.cancelRequest();
      for (const stop of savers.splice(0)) stop();
      if (!(await writes.finish())) throw new UnsavedContactsError();
    },
  };
}
