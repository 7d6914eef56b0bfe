import { TimeoutRequester } from '@pelora/timeout-requester';
import { noop } from '@pelora/utils';
import { compareStructural, observable, reaction, runInAction } from 'mobx';

import { readContacts, readGroups, readRows } from '../records/readRecords';
import { type ContactRecord, toContactsSnapshot } from '../store/ContactsStore';
import {
  type ContactsEngine,
  type EngineOptions,
  ensureFavoritesGroup,
  fillStore,
  setFailed,
  setSyncInProgress,
  UnsavedContactsError,
} from './engine';
import { startGroupMirror } from './groupMirror';
import { changeRows } from './listChanges';
import { createPresenceRefresh } from './presenceRefresh';
import { createRetryAfterRefusal, hasRefused } from './refusals';
import type { ContactsServerApi } from './serverPort';
import { type Write, WriteQueue } from './WriteQueue';

export type ServerEngineOptions = EngineOptions & {
  serverApi: ContactsServerApi;
  /** Names the account whose token the requests carry. */
  getKey: () => string | undefined;
  /** As the user knows it. */
  getAccountName: () => string;
};

/** One visit to the account and the server of this moment: it is requested once, and its pause is its end. */
export function resolveSyncWithServer(options: ServerEngineOptions): ContactsEngine {
  const { contactsStore, requestInterval, showError, hideError, serverApi, getKey } = options;
  const key = getKey();
  const accountName = options.getAccountName();
  const api = serverApi.atServerUrl(serverApi.getServerUrl());
  const presence = createPresenceRefresh(api, options);
  const nextLoad = new TimeoutRequester();
  const nextLoadAfterRefusal = createRetryAfterRefusal();
  const ends: (() => void)[] = [];
  let writes: WriteQueue | undefined;
  let isPaused = false;

  const isOwnAccount = () => getKey() === key;

  function stopFollowing() {
    for (const end of ends.splice(0)) end();
    presence.stop();
  }

  function follow() {
    const queue = new WriteQueue({
      contactsStore,
      requestInterval,
      canSend: isOwnAccount,
      onFailure: showError,
      onRecovered: hideError,
      refusal: { hasRefused, onRefused: () => void reload() },
    });
    // They wait for the end of the change, so that a new contact reaches the server before its membership.
    const groupWrites = observable.array<Write>([], { deep: false });
    let lastList = toContactsSnapshot(contactsStore);

    const toListWrite = (before: ContactRecord[], after: ContactRecord[]): Write => ({
      list: 'contacts',
      name: 'saveContactsToServer',
      // It isn't put into the store: a form that is open would undo on saving what others have changed.
      read: () => api.contactsAPI.getContactsFromServer({}),
      async send(present) {
        const contacts = changeRows(readRows(present), before, after) as ContactRecord[];
        await api.contactsAPI.saveContactsToServer({ contacts });
        if (!isPaused) presence.start();
      },
    });

    writes = queue;
    ends.push(
      startGroupMirror(contactsStore, api.contactsAPI, (write) => runInAction(() => groupWrites.push(write))),
      reaction(
        () => [toContactsSnapshot(contactsStore), groupWrites.length] as const,
        ([list]) => {
          const listWrites = compareStructural(list, lastList) ? [] : [toListWrite(lastList, list)];
          lastList = list;
          if (listWrites.length + groupWrites.length > 0) queue.add(...listWrites, ...groupWrites.clear());
        },
      ),
    );
    presence.start();
  }

  async function load() {
    const [contacts, groups] = await Promise.all([
      api.contactsAPI.getContactsFromServer({}).then(readContacts),
      api.contactsAPI.getGroupsFromServer({}).then(readGroups),
    ]);
    if (isPaused) return;
    runInAction(() => {
      setSyncInProgress(contactsStore);
      fillStore(contactsStore, contacts, groups);
    });
    follow();
  }

  /** Fails when the first try does, and goes on trying, though more and more seldom where the server refuses. */
  async function loadPatiently(onRecovered: () => void = noop) {
    await load().catch((error: unknown) => {
      const loadAgain = () => void loadPatiently(onRecovered).then(onRecovered, noop);
      if (!isPaused && hasRefused(error)) nextLoadAfterRefusal.request(loadAgain);
      else if (!isPaused) nextLoad.request(loadAgain, requestInterval);
      throw error;
    });
  }

  function offerFavorites() {
    if (!isPaused) ensureFavoritesGroup(contactsStore);
  }

  /** Shows what the server holds, after it has refused a change. Favourites that it refused aren't offered again. */
  async function reload() {
    stopFollowing();
    setSyncInProgress(contactsStore);
    await loadPatiently().catch(() => {
      if (isPaused) return;
      contactsStore.clear();
      setFailed(contactsStore);
    });
  }

  return {
    async request() {
      await loadPatiently(() => {
        if (!isPaused) hideError();
        offerFavorites();
      });
      offerFavorites();
    },
    async pause() {
      isPaused = true;
      nextLoad.cancelRequest();
      nextLoadAfterRefusal.cancelRequest();
      stopFollowing();
      if (writes && !(await writes.finish())) throw new UnsavedContactsError(accountName);
    },
  };
}
