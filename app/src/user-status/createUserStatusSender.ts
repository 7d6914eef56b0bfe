import { TimeoutRequester } from '@pelora/timeout-requester';
import { reaction } from 'mobx';

import { UserStatusReporter, type UserStatus, type UserStatusServerApi } from './UserStatusReporter';

/** The questions are observable. */
export interface UserStatusPorts {
  /** Somebody is signed in with an account, at the server that `getServerApi` gives. */
  hasAvailableAuth: () => boolean;
  hasCallActive: () => boolean;
  /** Bound to the server and the token of now. */
  getServerApi: () => UserStatusServerApi;
}

export type UserStatusSender = ReturnType<typeof createUserStatusSender>;

const OFFLINE_TIMEOUT = 1000;

/** Keeps the server informed of whether the user can be called, beginning with the status that holds now. */
export function createUserStatusSender({ hasAvailableAuth, hasCallActive, getServerApi }: UserStatusPorts) {
  const reporter = new UserStatusReporter(getServerApi);
  const stopWatching = reaction(
    (): UserStatus => {
      if (!hasAvailableAuth()) return 'offline';
      return hasCallActive() ? 'inCall' : 'registered';
    },
    (status) => void reporter.report(status),
    { fireImmediately: true },
  );

  return {
    /** The last report. It never fails, and doesn't wait long for the server. */
    async goOffline(): Promise<void> {
      stopWatching();
      const limit = new TimeoutRequester();
      await new Promise<void>((resolve) => {
        limit.request(resolve, OFFLINE_TIMEOUT);
        void reporter.report('offline').then(resolve, resolve);
      });
      limit.cancelRequest();
    },
    destroy(): void {
      stopWatching();
      reporter.stop();
    },
  };
}
