/*
 * Keeps the address book store in step with whoever is signed in. A reaction on the user number
 * ends the previous following, clears the store and, if there is a number, begins a new following.
 * That one loads the groups and numbers once, then polls the presence of those numbers and
 * rewrites the book after an answer and after a failure. A load that fails is tried again later,
 * until the following is ended. A ready-made book takes another path into the same store, without
 * any polling.
 */
import { createDebugLogger } from '@pelora/features';
import type { ServerApiBinding } from '@pelora/sdk';
import { BackoffRequester, createIntervalRequester } from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond } from '@pelora/utils';
import type { ServerApi } from '@pelora/vcs-api';
import { reaction, runInAction } from 'mobx';

import { createSingleFlightRunner } from '../../shared';
import { readAddressBook } from '../records/readRecords';
import { createRetryAfterRefusal, hasRefused } from '../sync/refusals';
import type { PresenceApi } from '../sync/serverPort';
import type { AddressBookStore } from './AddressBookStore';

type AddressBookApi = Pick<
  ServerApiBinding<ServerApi>['addressBookAPI'],
  'requesterAddressBook' | 'getAddressBookWithStatuses'
>;

export type AddressBookBehaviorOptions = {
  addressBookStore: AddressBookStore;
  appStateStore: { readonly isVisible: boolean };
  profileStore: { state: { data: { readonly authUserNumber?: string } } };
  serverApi: PresenceApi & { addressBookAPI: AddressBookApi };
  /** Between two questions for the presence, in ms; three times that while the window is hidden. */
  requestInterval: number;
};

const debug = createDebugLogger('defineBehaviorAddressBook');

/** The directory system's book never changes, and the server isn't asked beside it. */
export function applyAddressBookORMA({
  addressBookStore,
  addressBookORMA,
}: {
  addressBookStore: AddressBookStore;
  addressBookORMA: unknown;
}): void {
  addressBookStore.setAvailableWithGroups(readAddressBook(addressBookORMA));
  addressBookStore.setIsNestingGroups(true);
}

/** Loads the book of one user and then follows its presence. Returns the end of it. */
function followAddressBook(
  user: string,
  { addressBookStore, appStateStore, serverApi, requestInterval }: AddressBookBehaviorOptions,
): () => void {
  const { addressBookAPI } = serverApi;
  const runner = createSingleFlightRunner((numbers: string[]) => serverApi.getStatusesContacts({ numbers }));
  const poller = createIntervalRequester({
    request: runner.run,
    requestInterval,
    // A function, so that the poller can ask for the visibility of the moment instead of keeping
    // the one at its creation.
    hasIncreaseInterval: () => !appStateStore.isVisible,
    isDontStopOnFail: true,
    onFail: (error) => debug('requesterStatusesContactsByTimeout: error', error),
  });
  // Three separate waits: resetting the one for the presence leaves the retries of the load alone.
  const nextTry = new BackoffRequester(10 * msPerSecond, 5 * msPerMinute);
  const nextPresence = new BackoffRequester(10 * msPerSecond, requestInterval);
  const nextTryAfterRefusal = createRetryAfterRefusal();
  // Cancelling the waits can't recall a load that is already under way, so its outcome checks this
  // flag.
  let isStopped = false;

  async function load() {
    const { groups, numbers } = await addressBookAPI.requesterAddressBook({ user });
    // Without this, a late answer for the former user would be written into the store of the next
    // one.
    if (isStopped) return;
    const apply = (book: unknown) => {
      addressBookStore.setAvailableWithGroups(readAddressBook(book));
      // Read after the book is set, so that the check below sees the statuses just written.
      const { allContacts } = addressBookStore;
      // More likely than that nobody is there: an answer was lost, or the server has just started.
      if (allContacts.length > 0 && allContacts.every(({ isOfflineStatus }) => isOfflineStatus))
        nextPresence.request(follow);
      else nextPresence.reset();
    };
    // Bound to the numbers and groups of this one load; polling renews statuses, not the
    // membership of the book.
    const follow = () =>
      poller.start(numbers, {
        onSuccessRequest: (statuses) => apply(addressBookAPI.getAddressBookWithStatuses({ statuses, groups })),
        onFailRequest: () => apply(groups),
      });
    follow();
  }

  async function loadPatiently() {
    try {
      await load();
    } catch (error) {
      // The waits have been cancelled by then, and a new retry would outlive the following.
      if (isStopped) return;
      debug('requesterAddressBook: error', error);
      addressBookStore.setFailedAndClear();
      const retry = hasRefused(error) ? nextTryAfterRefusal : nextTry;
      retry.request(() => void loadPatiently());
    }
  }

  addressBookStore.setSyncInProgress();
  void loadPatiently();
  return () => {
    isStopped = true;
    nextTry.cancelRequest();
    nextTryAfterRefusal.cancelRequest();
    nextPresence.cancelRequest();
    poller.stop();
    runner.stop();
  };
}

/** The server's address book of whoever is signed in. */
export function defineBehaviorAddressBook(options: AddressBookBehaviorOptions) {
  const { addressBookStore, profileStore } = options;
  let stopWatching: (() => void) | undefined;
  let stopFollowing: (() => void) | undefined;

  function follow(user: string | undefined) {
    // Comes first, so that the old following no longer writes once the store is cleared.
    stopFollowing?.();
    // Observers see the clearing and the new following's "sync in progress" as one change.
    runInAction(() => {
      addressBookStore.resetToInitialState();
      addressBookStore.setNotAvailableAndClear();
      stopFollowing = user ? followAddressBook(user, options) : undefined;
    });
  }

  return {
    start() {
      debug('start');
      // A second start replaces the watcher instead of adding another.
      stopWatching?.();
      stopWatching = reaction(() => profileStore.state.data.authUserNumber, follow, { fireImmediately: true });
    },
    stop() {
      debug('stop');
      stopWatching?.();
      // Disposing of the reaction doesn't end a following that is running, so that is done here,
      // and the store is left cleared.
      follow(undefined);
    },
  };
}
