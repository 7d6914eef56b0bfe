/*
 * Ties the authorization machine to the world around it: stored tokens, the profile list, the
 * active token, conference connections, refused tokens and the refresh timer. Each reaction
 * subscribes in run() and returns the function that ends its subscription. They share the machine
 * instance, the token collection and the operation service. Initialisation comes first, and until
 * it is over it alone takes in profile changes.
 */
import { StoreReaction } from '@pelora/framework';
import { createIntervalRequester } from '@pelora/timeout-requester';
import { reaction, runInAction } from 'mobx';

import type { ConferenceConnection, ReserveToken } from '../contracts';
import type { AuthorizationOperationService } from '../flows/AuthorizationOperationService';
import { createAuthorizationLogger } from '../log';
import type { AuthorizationModel } from '../machine/AuthorizationServiceModel';
import type { AuthorizationDependencies } from './dependencies';

type Context = {
  instance: AuthorizationModel;
  dependencies: AuthorizationDependencies;
  services: { authorizationOperationService: AuthorizationOperationService };
};

const logInitialization = createAuthorizationLogger('InitializeTokenCollection');
const logSchedule = createAuthorizationLogger('ActiveTokenRefreshScheduler');

/** Opens the stored tokens each time the machine begins to initialise: at the start, and at a retry. */
export class InitializeTokenCollection extends StoreReaction<Context> {
  readonly #relevance = this.createOperationRelevance();

  protected run(): () => void {
    this.instance.send({ type: 'INITIALIZE' });
    // INITIALIZE has already been sent, so the machine may be initialising before this reaction
    // exists; fireImmediately catches that first start. A retry is noticed because isInitializing
    // turns from false to true again.
    this.addDisposer(
      reaction(
        () => this.instance.isInitializing,
        (isInitializing) => {
          if (isInitializing) void this.#initialize(this.#relevance.startOperation());
        },
        { fireImmediately: true },
      ),
    );
    // Closes the storage and empties the memory, the conference token included.
    return () => this.dependencies.coreApi.tokenCollection.stop();
  }

  async #initialize(operationId: number): Promise<void> {
    const { tokenCollection, profilesRegistry } = this.dependencies.coreApi;
    // Asked again after the waits, so that a run which no longer counts neither reconciles
    // profiles nor sends events to the machine.
    const isWanted = () => this.#relevance.hasCurrent(operationId);
    let isOutdated = true;
    // Subscribed before the first await, so a profile change while the storage opens is noticed
    // too. The flag starts as true to give the loop its first pass.
    const unsubscribe = profilesRegistry.subscribeAuthorizationProfiles(() => (isOutdated = true));
    try {
      await tokenCollection.start();
      while (isOutdated) {
        if (!isWanted()) return;
        // Reset before the list is read. A change during the save below sets it again and causes
        // another pass; reset afterwards, that change would be lost.
        isOutdated = false;
        const profiles = profilesRegistry.getAuthorizationProfiles();
        await tokenCollection.retainRegularTokens(profiles.map(({ authorizationKey }) => authorizationKey));
      }
      if (!isWanted()) return;
      // Nothing is awaited between the last check of the flag and INITIALIZED, so no profile
      // change can slip in between. The profiles go first, because whoever reacts to the ready
      // state may activate one of them at once.
      this.services.authorizationOperationService.reconcileProfiles(profilesRegistry.getAuthorizationProfiles());
      this.instance.send({ type: 'INITIALIZED' });
    } catch (error) {
      logInitialization('initFailed', error);
      // Reached by a failed open as well as by a failed save of the retained tokens.
      if (isWanted()) this.instance.send({ type: 'INIT_FAILED' });
    } finally {
      unsubscribe();
    }
  }
}

/**
 * Carries later profile changes to the operation service. A change skipped here is not lost, since
 * #initialize reads the list afresh on each pass and at each retry.
 */
export class SyncAuthorizationProfiles extends StoreReaction<Context> {
  protected run(): () => void {
    return this.dependencies.coreApi.profilesRegistry.subscribeAuthorizationProfiles((profiles) => {
      // Until then the initialisation itself takes the newest list.
      if (this.instance.isInitialized) this.services.authorizationOperationService.reconcileProfiles(profiles);
    });
  }
}

export class SyncActiveTokens extends StoreReaction<Context> {
  protected run(): () => void {
    return this.dependencies.coreApi.tokenCollection.subscribeActiveRegularToken(() =>
      this.services.authorizationOperationService.applyActiveTokensChanged(),
    );
  }
}

/** Keeps the token of the conference that a connection is in. Of several connections, the last report counts. */
export class SyncReserveToken extends StoreReaction<Context> {
  protected run(): () => void {
    const { connectionStateStores, tokenCollection } = this.dependencies.coreApi;
    const ends = connectionStateStores.map((connection) => this.#follow(connection));
    // Anybody in the conference can have a made-up token sent. The connection then takes another one.
    const stopRefusals = tokenCollection.subscribeRefusedToken((token) => {
      // The signal names only the token, not its source, so each connection is told, even when the
      // token was an account's.
      for (const connection of connectionStateStores) connection.refuseConferenceToken(token);
    });
    return () => [stopRefusals, ...ends].forEach((end) => end());
  }

  #follow(connection: ConferenceConnection): () => void {
    let stopWatching = () => {};
    const unsubscribe = connection.subscribeEnterConference({
      onEnterConference: () => {
        // Entering twice without leaving would otherwise leave the earlier reaction running beside
        // the new one.
        stopWatching();
        // Follows the token for as long as the call lasts. The server address is read in the
        // effect, which MobX does not track, so only a changed token brings a new report. Without
        // a token or an address the reserve is cleared.
        stopWatching = reaction(
          () => connection.getConferenceToken(),
          (token) => {
            const origin = connection.getSipServerUrl();
            this.#apply(token && origin ? { isExist: true, token, origin } : { isExist: false });
          },
          { fireImmediately: true },
        );
      },
      onLeaveConference: () => {
        stopWatching();
        this.#apply({ isExist: false });
      },
    });
    // Unsubscribes first, so that no late entry can start a new watch after the last one was
    // stopped.
    return () => {
      unsubscribe();
      stopWatching();
    };
  }

  #apply(reserve: ReserveToken): void {
    const { tokenCollection } = this.dependencies.coreApi;
    // The collection changes before the event is sent, so whatever handles RESERVE_CHANGED already
    // finds the new token there. The action holds MobX reactions back until both are done.
    runInAction(() => {
      if (reserve.isExist) tokenCollection.setReserveToken(reserve);
      else tokenCollection.clearReserveToken();
      this.instance.send({ type: 'RESERVE_CHANGED', reserve });
    });
  }
}

export class ReplaceRefusedToken extends StoreReaction<Context> {
  protected run(): () => void {
    // Hears refused conference tokens too, as SyncReserveToken listens to the same signal. The
    // catch keeps a failed replacement from becoming an unhandled rejection.
    return this.dependencies.coreApi.tokenCollection.subscribeRefusedToken((accessToken) => {
      this.services.authorizationOperationService
        .replaceRefusedToken(accessToken)
        .catch((error: unknown) => logSchedule('replaceRefusedToken failed', error));
    });
  }
}

export class ActiveTokenRefreshScheduler extends StoreReaction<Context> {
  protected run(): () => void {
    // Knows no expiry times itself: at each interval it only asks the operation service, which
    // decides.
    const requester = createIntervalRequester({
      requestInterval: this.dependencies.coreApi.refreshIntervalMs,
      // Caught here, since the requester would take a cancelled refresh for its own end.
      request: () =>
        this.services.authorizationOperationService
          .refreshActiveTokenIfNeeded()
          .catch((error: unknown) => logSchedule('requestRefreshActiveToken failed', error)),
    });
    requester.start();
    return () => requester.stop();
  }
}
