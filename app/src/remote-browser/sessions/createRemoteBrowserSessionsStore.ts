/*
 * Builds the store for choosing a session: a first load fills the model, polling refreshes it, and
 * losing the selection closes the dialog. The three reactions share one model and one set of
 * dependencies. Polling waits until the first load has synced the model, and a poll schedules its
 * successor only after it has ended, so polls do not overlap. Callers get getters over the model
 * and have to destroy the store to end the polling.
 */
import { RetryReaction, Store, StoreReaction, SyncWithRetryReaction } from '@pelora/framework';
import { mapRequest } from '@pelora/vcs-api';
import { reaction, when } from 'mobx';
import type { Instance } from 'mobx-state-tree';

import type { RemoteBrowserCoreApi } from '../ports';
import { RemoteBrowserSessionsModel } from './RemoteBrowserSessionsModel';
import {
  type ListedSessions,
  RemoteBrowserSessionsServerApi,
  type SessionsPort,
} from './RemoteBrowserSessionsServerApi';

const POLLING_INTERVAL_MS = 10_000;

type CoreApi = Pick<RemoteBrowserCoreApi, keyof RemoteBrowserCoreApi>;
export type SessionsInputs = { coreApi: CoreApi; serverApi: SessionsPort; userNumber: string | undefined };

function createDependencies({ coreApi, serverApi, userNumber }: SessionsInputs) {
  const sessionsApi = new RemoteBrowserSessionsServerApi(serverApi);
  // Without a user number the first listed session is selected. With one, the looked-up id is
  // used, and the load fails if that id is not listed.
  const getData = () =>
    userNumber === undefined
      ? mapRequest(sessionsApi.getSessions(), withFirstSelected)
      : sessionsApi.getSessionsByUserNumber(userNumber);
  return { coreApi, sessionsApi, serverApi: { getData } };
}

type Context = {
  instance: Instance<typeof RemoteBrowserSessionsModel>;
  dependencies: ReturnType<typeof createDependencies>;
};

/**
 * An empty list gives undefined, so nothing is selected until a later list has an entry.
 */
const withFirstSelected = ({ state }: ListedSessions): ListedSessions => ({
  state,
  dependentData: state[0]?.sessionId,
});

function closeWithoutSource(coreApi: CoreApi): void {
  coreApi.showRemoteBrowserSourceNotAvailable();
  coreApi.onClose();
}

class RemoteBrowserSessionsFirstLoad extends SyncWithRetryReaction<Context> {
  protected override run(): () => void {
    // The store is made while its view is drawn, and then no other view may be changed.
    queueMicrotask(() => this.dependencies.coreApi.hideAllNotifications());
    return super.run();
  }

  /**
   * A missing source closes the dialog and an abort is dropped, so neither reaches the base class
   * as a failed load.
   */
  protected override handleError(error: unknown): void {
    const { sessionsApi, coreApi } = this.dependencies;
    if (sessionsApi.hasRemoteBrowserSourceNotAvailableError(error)) closeWithoutSource(coreApi);
    else if (!sessionsApi.hasAbortedError(error)) super.handleError(error);
  }
}

class RemoteBrowserSessionsPolling extends RetryReaction<Context> {
  readonly #relevance = this.createOperationRelevance();
  #abort: (() => void) | undefined;

  protected run(): () => void {
    // A first load that fails leaves `isSynced` false, so polling does not begin.
    const stopWaiting = when(
      () => this.instance.isSynced,
      () => this.#schedule(),
    );
    // Covers each stage the loop can be in: waiting for the first load, waiting for the timer, or
    // waiting for an answer.
    return () => {
      stopWaiting();
      this.cancelRetryRequest();
      this.#abort?.();
    };
  }

  #schedule(): void {
    this.requestRetry(() => void this.#poll());
  }

  async #poll(): Promise<void> {
    const { sessionsApi } = this.dependencies;
    // The id is taken before the request and checked after it. An answer that is no longer current
    // neither fills the model nor schedules another poll.
    const id = this.#relevance.getCurrentOperationId();
    try {
      const request = sessionsApi.getSessions();
      this.#abort = () => request.abort();
      const listed = await request.promise;
      if (!this.#relevance.hasCurrent(id)) return;
      // The first entry is proposed only while nothing is selected; otherwise each poll would move
      // the user's choice of `b` back to `a`.
      const { state, dependentData } = this.instance.isSelectedSession ? listed : withFirstSelected(listed);
      this.instance.fill(state, dependentData);
    } catch (error) {
      // An abort ends the loop. Other failures are swallowed: the model keeps its last list and
      // the next poll is still scheduled.
      if (sessionsApi.hasAbortedError(error)) return;
    }
    if (this.#relevance.hasCurrent(id)) this.#schedule();
  }
}

class RemoteBrowserSourceLostReaction extends StoreReaction<Context> {
  protected run(): () => void {
    // A MobX reaction skips the starting value, so a list that is empty at first does not close
    // the dialog. Only the change from selected to not selected does.
    return reaction(
      () => this.instance.isSelectedSession,
      (isSelected) => {
        if (!isSelected) closeWithoutSource(this.dependencies.coreApi);
      },
    );
  }
}

export function createRemoteBrowserSessionsStore(inputs: SessionsInputs) {
  return new Store(() => RemoteBrowserSessionsModel.create(), {
    dependencies: createDependencies(inputs),
    executableActionFactories: {},
    reactions: [
      (context) => new RemoteBrowserSessionsFirstLoad(context, { maxRetryCount: 0 }),
      (context) => new RemoteBrowserSessionsPolling(context, { requestInterval: POLLING_INTERVAL_MS }),
      (context) => new RemoteBrowserSourceLostReaction(context),
    ],
    instanceToPublicAPI: (model) => ({
      handleClose: () => inputs.coreApi.onClose(),
      getSessionField: () => model.sessionField,
      getSessions: () => model.sessions,
      hasEmptySessions: () => model.isEmptySessions,
      hasInitialLoading: () => model.isLoading,
      hasSyncError: () => model.isSyncError,
      hasSynced: () => model.isSynced,
    }),
  }).getPublicAPI();
}

export type RemoteBrowserSessionsStore = ReturnType<typeof createRemoteBrowserSessionsStore>;
