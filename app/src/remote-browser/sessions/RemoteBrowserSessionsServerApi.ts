/*
 * Fetches the session list, either alone or joined with the lookup for one user number, as a
 * single request that can be aborted. The joined form rejects when the looked-up id is not in the
 * list. Its error class stays private here, so callers recognise that case through the predicate,
 * while abort errors are recognised by the port itself.
 */
import type { AbortableRequest } from '@pelora/async';

import type { RemoteBrowserSessionsApi } from '../ports';
import type { SessionEntry } from './RemoteBrowserSessionsModel';

/** `dependentData` is the id of the session to show. */
export type ListedSessions = { state: SessionEntry[]; dependentData?: string };
export type SessionsPort = Pick<RemoteBrowserSessionsApi, keyof RemoteBrowserSessionsApi>;

class RemoteBrowserSourceNotAvailableError extends Error {
  constructor() {
    super('RemoteBrowserSource not available');
  }
}

export class RemoteBrowserSessionsServerApi {
  constructor(private readonly serverApi: SessionsPort) {}

  getSessions(): AbortableRequest<ListedSessions> {
    return this.serverApi.getSessions();
  }

  getSessionsByUserNumber(userNumber: string): AbortableRequest<ListedSessions> {
    const list = this.serverApi.getSessions();
    const session = this.serverApi.getSessionByUserNumber(userNumber);
    const abort = () => {
      list.abort();
      session.abort();
    };
    const promise = Promise.all([list.promise, session.promise]).then(
      ([{ state }, { dependentData }]) => {
        // With `a` and `b` listed, `b` passes and `gone` rejects; an empty list rejects whatever
        // id came back.
        if (!state.some(({ sessionId }) => sessionId === dependentData))
          throw new RemoteBrowserSourceNotAvailableError();
        return { state, dependentData };
      },
      (error: unknown) => {
        // Promise.all rejects at the first failure and leaves the other request running, so both
        // are aborted here.
        abort();
        throw error;
      },
    );
    return { promise, abort };
  }

  hasRemoteBrowserSourceNotAvailableError(error: unknown): boolean {
    return error instanceof RemoteBrowserSourceNotAvailableError;
  }

  hasAbortedError(error: unknown): boolean {
    return this.serverApi.hasAbortedError(error);
  }
}
