import { CancelableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { isAbortedOrCanceled, mayAnswerLater } from '@pelora/fetch-json';
import { ReactionDisposers } from '@pelora/framework';
import { BackoffRequester, TimeoutRequester } from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond } from '@pelora/utils';

import type { ProfileContext } from '../context';
import type { ProfileConnection } from '../contracts';

const debug = createDebugLogger('defineSyncUserProfile');

/** Between a profile that was out of date when it came and the next. */
const FOLLOW_UP_MS = msPerSecond;

/** Loads the profile, and again whenever the server reports a change of the account or of a moderators list. */
export class ProfileSynchronization {
  private readonly subscriptions = new ReactionDisposers();
  private readonly retry = new TimeoutRequester();
  /** After a refusal, which may be that of a server on its way up. */
  private readonly patientRetry = new BackoffRequester(30 * msPerSecond, 5 * msPerMinute);
  private readonly request = new CancelableRequest(() => this.context.dependencies.serverApi.requestProfileConnected());
  /** Something has changed since the latest request. */
  private isOutdated = false;

  constructor(
    private readonly context: ProfileContext,
    private readonly connection: ProfileConnection,
  ) {}

  start(): void {
    debug('start');
    const { connection, subscriptions } = this;
    const followChange = () => this.followChange();
    subscriptions.unsubscribe();
    subscriptions.addDisposer(connection.on('api:account:changed', followChange));
    subscriptions.addDisposer(connection.on('api:participant:added-to-list-moderators', followChange));
    subscriptions.addDisposer(connection.on('api:participant:removed-from-list-moderators', followChange));
    this.sync();
  }

  restart(): void {
    debug('restart');
    this.patientRetry.reset();
    this.start();
  }

  stop(): void {
    debug('stop');
    this.patientRetry.reset();
    this.becomeUnauthorized();
  }

  /** Anybody can claim a change, a thousand times a second. A request under way goes on, and one more follows it. */
  private followChange(): void {
    if (this.request.requested || this.isOutdated) this.isOutdated = true;
    else this.sync();
  }

  private sync(): void {
    const { instance, dependencies } = this.context;
    this.cancel();
    if (!dependencies.coreApi.hasAvailableAuth()) {
      debug('sync: no available auth');
      this.becomeUnauthorized();
      return;
    }
    instance.beginSync();
    this.request
      .request()
      .then(({ profile, identity, permissions, registrationPassword }) => {
        debug('sync user profile');
        this.patientRetry.reset();
        instance.finishSync({ ...profile, identity, permissions, registrationPassword });
        if (this.isOutdated) this.retry.request(() => this.sync(), FOLLOW_UP_MS);
      })
      .catch((error: unknown) => this.handleFailure(error));
  }

  private handleFailure(error: unknown): void {
    if (isAbortedOrCanceled(error)) return;
    // Where a refused token isn't replaced, the authorization ends, and the synchronisation with it.
    if (mayAnswerLater(error)) {
      debug('failed to sync user profile (retryable), retry scheduled', error);
      this.retry.request(() => this.sync(), this.context.dependencies.coreApi.retryInterval);
      return;
    }
    debug('failed to sync user profile', error);
    // After an outage a gateway may refuse anything, which says nothing about the user: what is known of her stays. It counts
    // as synced, so that no screen waits for a profile that won't come.
    this.context.instance.setSynced();
    this.patientRetry.request(() => this.sync());
  }

  private becomeUnauthorized(): void {
    this.subscriptions.unsubscribe();
    this.cancel();
    this.context.instance.finishSync({ permissions: [] });
  }

  private cancel(): void {
    this.isOutdated = false;
    this.retry.cancelRequest();
    this.patientRetry.cancelRequest();
    this.request.cancelRequest();
  }
}
