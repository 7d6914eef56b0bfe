/*
 * Polls the server for the statuses of the numbers in the store and hands each answer back to the
 * store. The numbers are collected anew for every request, so a changed list counts from the next
 * one on.
 */
import { createDebugLogger } from '@pelora/features';
import { hasNotSupportedError } from '@pelora/fetch-json';
import { createIntervalRequester } from '@pelora/timeout-requester';

import { createSingleFlightRunner } from '../../shared';
import type { EngineOptions } from './engine';
import type { PresenceApi } from './serverPort';

const debug = createDebugLogger('resolveSyncWithServer');

/** Asks how the user's contacts are, at each `start` and then at intervals. */
export function createPresenceRefresh(api: PresenceApi, { contactsStore, requestInterval, showError }: EngineOptions) {
  const runner = createSingleFlightRunner((numbers: string[]) => api.getStatusesContacts({ numbers }));
  const requester = createIntervalRequester({
    requestInterval,
    async request() {
      // Contacts that share a number are asked about once. Without any number the server isn't
      // called and the result is an empty list.
      const numbers = new Set(contactsStore.allContacts.map(({ numberWithoutPin }) => numberWithoutPin));
      return numbers.size > 0 ? (await runner.run([...numbers])).list : [];
    },
    onSuccess: (list) => contactsStore.syncStatusesContacts(list),
    onFail(error, goOn) {
      debug('requestSyncContactsStatusesWithServer: error', error);
      // This kind of error is only logged before going on; any other reaches the user.
      if (hasNotSupportedError(error)) goOn();
      else showError(error);
    },
  });
  return {
    start: () => requester.start(),
    stop() {
      requester.stop();
      runner.stop();
    },
  };
}
