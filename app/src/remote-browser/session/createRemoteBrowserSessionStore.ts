/*
 * Builds the store that connects to a session, sends input to it and gives way when another admin
 * takes over. One reaction keeps the connection for as long as it runs, and a second listens for a
 * takeover while the session is synced. After a takeover, `connect` resets the model and requests
 * the stream again. Sending actions are guarded by the state of the model.
 */
import {
  actionOf,
  AsyncExecutableAction,
  Store,
  StoreReaction,
  SyncWithRetryReaction,
  togglePredicateReaction,
} from '@pelora/framework';
import { runInAction } from 'mobx';
import type { Instance } from 'mobx-state-tree';

import { RemoteBrowserSessionModel } from './RemoteBrowserSessionModel';
import type { RemoteBrowserSignalingServerApi } from './RemoteBrowserSignalingServerApi';

/**
 * Picking the public members leaves the private `#controller` out of the type, so a plain object
 * with the same members fits too.
 */
export type SessionServerApi = Pick<RemoteBrowserSignalingServerApi, keyof RemoteBrowserSignalingServerApi>;
type Context = { instance: Instance<typeof RemoteBrowserSessionModel>; dependencies: { serverApi: SessionServerApi } };

class RemoteBrowserSessionConnection extends SyncWithRetryReaction<Context> {
  protected override run(): () => void {
    const stopConnecting = super.run();
    return () => {
      // Syncing stops before the connection is closed, so the base class is no longer at work when
      // the disconnect takes effect.
      stopConnecting();
      this.dependencies.serverApi.disconnect();
    };
  }

  protected override handleError(error: unknown): void {
    // An abort is dropped here and never reaches the error handling of the base class.
    if (!this.dependencies.serverApi.hasAbortedError(error)) super.handleError(error);
  }
}

class RemoteBrowserReplacedReaction extends StoreReaction<Context> {
  protected run(): () => void {
    const { serverApi } = this.dependencies;
    let unsubscribe: (() => void) | undefined;
    // A connection forgets its listeners when it ends, so each new one is asked again.
    const subscribe = () => {
      unsubscribe = serverApi.onReplacedByAnotherAdmin(() => {
        // The model is updated first: by the time the connection closes, the notice is set, the
        // stream is gone and keys are no longer forwarded.
        this.instance.replaceByAnotherAdmin();
        serverApi.disconnect();
      });
    };
    const stopWatching = togglePredicateReaction(
      () => this.instance.isSynced,
      subscribe,
      () => unsubscribe?.(),
    );
    return () => {
      // The watcher stops first, so it cannot subscribe again after the last listener is removed.
      // `unsubscribe` is still undefined if the session was never synced.
      stopWatching();
      unsubscribe?.();
    };
  }
}

/** Takes the browser back from whoever has taken it. */
class SyncRemoteBrowserSessionAction extends AsyncExecutableAction<Context, void, { state: MediaStream }> {
  /**
   * The first connection is the work of the reaction above; this action is only for a session that
   * was taken over.
   */
  override canExecute(): boolean {
    return this.instance.isReplacedByAnotherAdmin;
  }

  protected override beforeRun(): void {
    // One batch, so observers never see the steps between. Otherwise the flag could be cleared
    // while the status is still synced, and the view would briefly draw a connected session
    // without a stream.
    runInAction(() => {
      this.instance.resetAll();
      // Leaving the synced status also makes the takeover reaction let go of its old listener;
      // `fill` sets the status again and so brings a new subscription.
      this.instance.setNotSynced();
      this.instance.setSyncInProgress();
    });
  }

  protected run() {
    return this.dependencies.serverApi.getData();
  }

  protected override handleSuccessAction({ state }: { state: MediaStream }): void {
    this.instance.fill(state);
  }

  protected override handleErrorAction(error: unknown): void {
    // Same rule as in the connection reaction: an abort is not recorded as a sync error.
    if (!this.dependencies.serverApi.hasAbortedError(error)) this.instance.setSyncError(error);
  }
}

const isSynced = ({ instance }: Context) => instance.isSynced;
/**
 * The flag alone is not enough, since the model does not clear it when the sync status changes.
 */
const isIntercepting = ({ instance }: Context) => instance.isSynced && instance.isActiveServerSideInterception;

/**
 * Being synced is enough by default, which covers navigation and mouse clicks. The two key actions
 * pass the stricter `isIntercepting`, so a click can reach the remote browser while keys still
 * belong to the client.
 */
const sending = <Input>(send: (input: Input) => void, isAllowed = isSynced) =>
  actionOf<Context, Input>((_, input) => send(input), isAllowed);

export function createRemoteBrowserSessionStore(serverApi: SessionServerApi) {
  return new Store(() => RemoteBrowserSessionModel.create(), {
    dependencies: { serverApi },
    executableActionFactories: {
      navigateBack: sending<void>(serverApi.sendBack),
      navigateForward: sending<void>(serverApi.sendForward),
      navigateRefresh: sending<void>(serverApi.sendReload),
      mouseClick: sending(serverApi.sendMouseClick),
      keyboardKeydown: sending(serverApi.sendKeydown, isIntercepting),
      keyboardKeyup: sending(serverApi.sendKeyup, isIntercepting),
      activateServerSideInterception: actionOf<Context>(
        ({ instance }) => instance.activateServerSideInterception(),
        isSynced,
      ),
      connect: (context) => new SyncRemoteBrowserSessionAction(context),
    },
    reactions: [
      (context) => new RemoteBrowserSessionConnection(context),
      (context) => new RemoteBrowserReplacedReaction(context),
    ],
    // Getters are functions, so MobX tracks each read where the caller makes it; plain values
    // would be fixed at the moment this object is built.
    instanceToPublicAPI: (model) => ({
      hasLoading: () => model.isLoading,
      hasSynced: () => model.isSynced,
      hasSyncError: () => model.isSyncError,
      hasReplacedByAnotherAdmin: () => model.isReplacedByAnotherAdmin,
      hasActiveServerSideInterception: () => model.isActiveServerSideInterception,
      getMediaStream: () => model.mediaStream,
      deactivateServerSideInterception: () => model.deactivateServerSideInterception(),
    }),
  }).getPublicAPI();
}

export type RemoteBrowserSessionStore = ReturnType<typeof createRemoteBrowserSessionStore>;
