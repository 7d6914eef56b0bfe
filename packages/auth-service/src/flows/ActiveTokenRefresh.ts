import { isAbortedOrCanceled } from '@pelora/fetch-json';

import type { RefreshableRegularToken } from '../contracts';
import type { AuthorizationRegistration } from '../registries/AuthorizationProfileRegistry';
import type { AuthorizationOperation } from '../registries/OperationRegistry';
import type { RefreshSettlement } from '../registries/SharedRefreshGroup';
import {
  createProfileToken,
  createRefreshOnlyRegularToken,
  isAccessTokenExpired,
  isAvailableRegularToken,
  needsRegularTokenRefresh,
} from '../tokens/regularToken';
import { log, type FlowContext } from './flowContext';
import { shouldCheckCertificate, type AvailabilityContinuation, type ServerWait } from './ServerWait';
import type { ActorRefresh, SharedRefresh } from './SharedRefresh';

const EVENTS = {
  foreground: {
    start: 'CHECK_SERVER',
    serverUnavailable: 'SERVER_UNAVAILABLE',
    success: 'REFRESH_SUCCESS',
    temporaryFailure: 'REFRESH_TEMPORARY_FAILED',
    failure: 'REFRESH_FAILED',
  },
  background: {
    start: 'BG_REFRESH_START',
    serverUnavailable: 'BG_SERVER_UNAVAILABLE',
    success: 'BG_REFRESH_SUCCESS',
    temporaryFailure: 'BG_REFRESH_TEMPORARY_FAILED',
    failure: 'BG_REFRESH_FAILED',
  },
} as const;

/** In the background the user works on with the old access token; in the foreground there is none. */
type RefreshMode = keyof typeof EVENTS;

type Refresh = {
  operation: AuthorizationOperation;
  regular: RefreshableRegularToken;
  mode: RefreshMode;
  temporaryFailures: number;
};

/** A server that refuses the new token as well has another reason, and asking for more won't help. In ms. */
const REPLACEMENT_PAUSE = 30_000;

/** Renews the active profile's token while the machine follows. */
export class ActiveTokenRefresh {
  /** By a clock that nobody sets back, and that begins near 0. */
  #lastReplacementAt = -Infinity;

  constructor(
    private readonly context: FlowContext,
    private readonly serverWait: ServerWait,
    private readonly sharedRefresh: SharedRefresh,
  ) {}

  /** Only while authorized: the one other state that keeps a token follows a declined certificate. */
  async refreshActiveTokenIfNeeded(): Promise<void> {
    const { model, registrations, timeBeforeTokenExpired } = this.context;
    const regular = model.getAvailableRegularAuth();
    if (!regular || !model.isBackgroundRefreshIdle) return;
    const registration = registrations.capture(regular.tokenId);
    if (registration && needsRegularTokenRefresh(regular, timeBeforeTokenExpired))
      await this.refreshRegularToken(registration, regular, 'background');
  }

  /** A server that was restarted may have forgotten its tokens. */
  async replaceRefusedToken(accessToken: string): Promise<void> {
    const { model, registrations } = this.context;
    const regular = model.getAvailableRegularAuth();
    const registration = regular && registrations.capture(regular.tokenId);
    if (!registration || regular.accessToken.token !== accessToken || !model.isBackgroundRefreshIdle) return;
    if (performance.now() - this.#lastReplacementAt < REPLACEMENT_PAUSE) return;
    this.#lastReplacementAt = performance.now();
    await this.refreshRegularToken(registration, regular, 'background');
  }

  /** Ends with the refresh, or when that has begun to wait for its server. */
  refreshRegularToken(
    registration: AuthorizationRegistration,
    regular: RefreshableRegularToken,
    mode: RefreshMode,
  ): Promise<void> {
    const { operations, model } = this.context;
    const { authorizationKey: activeAuthorizationKey, strategy, serverUrl } = registration.profile;
    const refresh = { operation: operations.createOrReplace(registration), regular, mode, temporaryFailures: 0 };
    const continuation = this.#createContinuation(refresh, this.#reserve(refresh));
    model.send({ type: EVENTS[mode].start, activeAuthorizationKey, authorizationStrategy: strategy, serverUrl });
    return this.serverWait.checkServerAvailability(continuation, () =>
      model.send({ type: EVENTS[mode].serverUnavailable }),
    );
  }

  #reserve({ operation, regular, mode }: Refresh): ActorRefresh {
    return this.sharedRefresh.reserveActorRefresh(operation, regular.refreshToken, () =>
      this.context.model.send({ type: EVENTS[mode].failure }),
    );
  }

  /** A second try takes its place only when the server answers: until then the failed group may still be there. */
  #createContinuation(refresh: Refresh, reserved?: ActorRefresh): AvailabilityContinuation {
    const { operation, regular } = refresh;
    return {
      operation,
      certificateCheckToken: shouldCheckCertificate(operation.profile, regular) ? regular : undefined,
      onServerAvailable: async () => this.#refreshAfterServerAvailable(refresh, reserved ?? this.#reserve(refresh)),
    };
  }

  async #refreshAfterServerAvailable(refresh: Refresh, actor: ActorRefresh): Promise<void> {
    const { operation, regular, mode } = refresh;
    this.context.model.send(
      mode === 'background'
        ? { type: 'BG_SERVER_AVAILABLE' }
        : { type: 'SERVER_AVAILABLE_HAS_TOKEN', regular: createRefreshOnlyRegularToken(regular) },
    );
    try {
      if (!operation.isCurrent) return;
      const settlement = await this.#settle(refresh, actor);
      if (!operation.isCurrent) return;
      if (settlement) this.#apply(refresh, actor, settlement);
      else this.#waitAfterTemporaryFailure(refresh, actor);
    } catch (error) {
      if (!isAbortedOrCanceled(error)) throw error;
    } finally {
      actor.ticket.cancel();
    }
  }

  /** Gives nothing after a failure that is worth another try. */
  async #settle(refresh: Refresh, actor: ActorRefresh): Promise<RefreshSettlement | undefined> {
    const { operation, regular, mode } = refresh;
    actor.ready.resolve(true);
    try {
      return await this.sharedRefresh.request(actor.group, operation.profile).catch((error: unknown) => {
        // The server no longer takes the token in use, so a login is worth a try even if a later refresh may succeed.
        const hasExpiredInUse =
          mode === 'background' && isAvailableRegularToken(regular) && isAccessTokenExpired(regular.accessToken);
        if (!hasExpiredInUse || actor.isExhausted || !operation.isCurrent) throw error;
        return this.sharedRefresh.reissueOrFailRefresh(actor, error);
      });
    } catch (error) {
      if (operation.isCurrent) log('handleRefreshFailure temporary failure', error);
      return undefined;
    }
  }

  #apply({ operation, mode }: Refresh, actor: ActorRefresh, settlement: RefreshSettlement): void {
    if (settlement.type === 'terminal') {
      actor.reportFailure();
      return;
    }
    const regular = createProfileToken(operation.profile, settlement.tokens);
    this.context.model.send({ type: EVENTS[mode].success, regular });
  }

  #waitAfterTemporaryFailure(refresh: Refresh, actor: ActorRefresh): void {
    actor.ticket.cancel();
    this.context.model.send({ type: EVENTS[refresh.mode].temporaryFailure });
    const temporaryFailures = refresh.temporaryFailures + 1;
    // Where the address answers and the refresh keeps failing, the two would chase each other without a pause.
    this.serverWait.startServerAvailabilityPolling(this.#createContinuation({ ...refresh, temporaryFailures }), {
      pausesFirst: temporaryFailures > 1 || actor.isExhausted,
    });
  }
}
