/*
 * Keeps the position of the active profile and the data that goes with it, without making requests
 * or setting timers itself. Choosing a target leads to `ready`; from there a usable token goes
 * straight to `authorized`, while `CHECK_SERVER` goes through the server check to a login or a
 * refresh. Events carry the data, and `takeEventFields` copies it into the context by name, so a
 * field must be called the same in both. In `authorized` a second region tracks the background
 * refresh, so the profile stays signed in while the server is being asked.
 */
import { assign, setup } from 'xstate';

import type {
  AuthorizationErrorCode,
  AuthorizationKey,
  AuthorizationStrategy,
  AvailableRegularToken,
  RefreshableRegularToken,
  RefreshOnlyRegularToken,
  RegularToken,
  ReserveToken,
} from '../contracts';
import { createEmptyRegularToken } from '../tokens/regularToken';

type Context = {
  activeAuthorizationKey: AuthorizationKey | undefined;
  /** Tells a new registration of the same key from an old one. */
  activeAuthorizationEpoch: number | undefined;
  /**
   * Also set while waiting for the server, even during a background refresh, so an error alone
   * doesn't mean that the state is `failed`.
   */
  authorizationError: AuthorizationErrorCode | undefined;
  /**
   * Comes with `CHECK_SERVER` or `BG_REFRESH_START`, as `serverUrl` does. A token found right
   * after the target was chosen leads to `authorized` with both still undefined.
   */
  authorizationStrategy: AuthorizationStrategy | undefined;
  serverUrl: string | undefined;
  regular: RegularToken;
  reserve: ReserveToken;
};

/**
 * Brought along whenever work with the server begins, so that a later failure can be judged by the
 * strategy that met it.
 */
type ServerWork = {
  activeAuthorizationKey: AuthorizationKey;
  authorizationStrategy: AuthorizationStrategy;
  serverUrl: string;
};
type ActiveToken = { activeAuthorizationKey: AuthorizationKey; regular: AvailableRegularToken };
/**
 * The epoch is needed because a profile that is removed and added again has the same key.
 */
type Registration = { authorizationKey: AuthorizationKey; epoch: number };

/** The types say which kind of token an event may bring: nothing but an access token leads to `authorized`. */
export type AuthorizationServiceEvent =
  | { type: 'INITIALIZE' | 'INITIALIZED' | 'INIT_FAILED' | 'STOP' | 'RESET' }
  | { type: 'SERVER_AVAILABLE' | 'SERVER_UNAVAILABLE' | 'REFRESH_TEMPORARY_FAILED' | 'REFRESH_FAILED' }
  | { type: 'BG_SERVER_AVAILABLE' | 'BG_SERVER_UNAVAILABLE' | 'BG_REFRESH_TEMPORARY_FAILED' }
  | { type: 'BG_REFRESH_FAILED' | 'BG_REFRESH_STOP' }
  | ({ type: 'AUTHORIZATION_TARGET_SELECTED' } & Registration)
  | ({ type: 'AUTHORIZATION_REMOVED' } & Registration)
  | ({ type: 'CHECK_SERVER' } & ServerWork)
  | ({ type: 'BG_REFRESH_START' } & ServerWork)
  | ({ type: 'ACTIVE_TOKEN_AVAILABLE' } & ActiveToken)
  | ({ type: 'AUTHORIZATION_SUCCESS' } & ActiveToken)
  | { type: 'ACTIVE_AUTH_MISSING'; activeAuthorizationKey: AuthorizationKey }
  | { type: 'AUTHORIZATION_FAILED'; authorizationError: AuthorizationErrorCode }
  | { type: 'SERVER_AVAILABLE_HAS_TOKEN'; regular: RefreshOnlyRegularToken }
  | { type: 'CERTIFICATE_CHECK_FAILED'; regular: RefreshableRegularToken }
  | { type: 'REFRESH_SUCCESS'; regular: AvailableRegularToken }
  | { type: 'BG_REFRESH_SUCCESS'; regular: AvailableRegularToken }
  | { type: 'RESERVE_CHANGED'; reserve: ReserveToken };

/** Everything but the reserve token, which belongs to the call and to no profile. */
const NO_TARGET = {
  activeAuthorizationKey: undefined,
  activeAuthorizationEpoch: undefined,
  authorizationError: undefined,
  authorizationStrategy: undefined,
  serverUrl: undefined,
  regular: createEmptyRegularToken(),
} satisfies Partial<Context>;

/**
 * The empty objects under `types` only carry types for inference; the starting context is given to
 * `createMachine`.
 */
const machineSetup = setup({
  types: { context: {} as Context, events: {} as AuthorizationServiceEvent },
  actions: {
    clearRuntimeError: assign({ authorizationError: undefined }),
    clearRuntimeContext: assign(() => NO_TARGET),
    setServerUnavailableError: assign({ authorizationError: 'SERVER_UNAVAILABLE' }),
    setRefreshFailed: assign({ authorizationError: 'TOKEN_REFRESH_FAILED', regular: createEmptyRegularToken() }),
    setActiveAuthMissing: assign({ authorizationError: 'ACTIVE_AUTH_MISSING', regular: createEmptyRegularToken() }),
    setCertificateCheckFailed: assign({ authorizationError: 'CERTIFICATE_CHECK_FAILED' }),
    setInitFailed: assign({ authorizationError: 'INIT_FAILED' }),
    /** Each field of the event goes into the context's field of that name. */
    takeEventFields: assign(({ event: { type: _type, ...fields } }) => fields as Partial<Context>),
  },
});

/**
 * The error goes whenever a token or new server work is taken on, so a `SERVER_UNAVAILABLE` from
 * an earlier wait doesn't outlast the success.
 */
const accept = ['clearRuntimeError', 'takeEventFields'] as const;
/**
 * `REFRESH_SUCCESS` brings a token but no key, so the key already in the context stays in force.
 */
const authorize = { target: 'authorized', actions: accept } as const;
/**
 * The event names the key that has no token. Its field is copied first, then the error is set and
 * the old token is emptied, so no token of another key remains.
 */
const missAuthorization = { target: 'unauthorized', actions: ['takeEventFields', 'setActiveAuthMissing'] } as const;
/**
 * Forgets the target along with its token, leaving only the reserve token. `authorized` uses this
 * for `RESET` too.
 */
const stop = { target: 'ready', actions: 'clearRuntimeContext' } as const;
/**
 * Unlike `stop`, this keeps the key, the strategy and the token. After a failed login the machine
 * is back in `ready` for the same profile, with just the error gone.
 */
const reset = { target: 'ready', actions: 'clearRuntimeError' } as const;
/**
 * Only the error changes. After a temporary refresh failure the key, the address and the refresh
 * token are still there for the next try.
 */
const waitForServer = { target: 'waitingServerAvailability', actions: 'setServerUnavailableError' } as const;

/**
 * Shared by the check and the wait. Whether the answer comes with a refresh token decides between
 * a refresh and a login. `SERVER_UNAVAILABLE` isn't among these: the check adds it, while in the
 * wait it is dropped, so repeated failures change nothing.
 */
const untilServerAnswers = {
  SERVER_AVAILABLE: { target: 'authorizing' },
  SERVER_AVAILABLE_HAS_TOKEN: { target: 'refreshingActiveToken', actions: accept },
  CERTIFICATE_CHECK_FAILED: { target: 'failed', actions: ['takeEventFields', 'setCertificateCheckFailed'] },
  STOP: stop,
} as const;

/**
 * Spread into the three busy states of the region. `idle` is their sibling and is found by its
 * name, but `unauthorized` lies outside the region and needs the machine's id. A final refusal
 * thus ends `authorized` itself, whereas a temporary one only leads to `waitingServer`.
 */
const duringBackgroundRefresh = {
  BG_REFRESH_STOP: { target: 'idle' },
  BG_REFRESH_FAILED: { target: '#authorization-service.unauthorized', actions: 'setRefreshFailed' },
} as const;

/** Where the active profile stands. It decides nothing: the flows report, and what doesn't fit the state is dropped. */
export const authorizationMachine = machineSetup.createMachine({
  id: 'authorization-service',
  context: { ...NO_TARGET, reserve: { isExist: false } },
  initial: 'idle',
  on: {
    AUTHORIZATION_TARGET_SELECTED: {
      target: '.ready',
      actions: assign(({ event }) => ({
        ...NO_TARGET,
        activeAuthorizationKey: event.authorizationKey,
        activeAuthorizationEpoch: event.epoch,
      })),
    },
    AUTHORIZATION_REMOVED: {
      // Both parts must match. If a key was registered with epoch 1, removed and registered again
      // with epoch 2, a late removal that carries epoch 1 must not sign out the new registration.
      guard: ({ context, event }) =>
        event.authorizationKey === context.activeAuthorizationKey && event.epoch === context.activeAuthorizationEpoch,
      target: '.ready',
      actions: 'clearRuntimeContext',
    },
    RESERVE_CHANGED: { actions: 'takeEventFields' },
  },
  states: {
    idle: { on: { INITIALIZE: 'initializing' } },
    initializing: { on: { INITIALIZED: reset, INIT_FAILED: { target: 'initFailed', actions: 'setInitFailed' } } },
    initFailed: {
      on: {
        INITIALIZE: { target: 'initializing', actions: 'clearRuntimeError' },
        RESET: { target: 'idle', actions: 'clearRuntimeError' },
      },
    },
    ready: {
      on: {
        ACTIVE_TOKEN_AVAILABLE: authorize,
        ACTIVE_AUTH_MISSING: missAuthorization,
        CHECK_SERVER: { target: 'checkingServerAvailability', actions: accept },
      },
    },
    checkingServerAvailability: {
      on: { ...untilServerAnswers, SERVER_UNAVAILABLE: waitForServer, ACTIVE_TOKEN_AVAILABLE: authorize },
    },
    waitingServerAvailability: { on: untilServerAnswers },
    authorizing: {
      on: {
        AUTHORIZATION_SUCCESS: authorize,
        ACTIVE_TOKEN_AVAILABLE: authorize,
        AUTHORIZATION_FAILED: { target: 'failed', actions: 'takeEventFields' },
        SERVER_UNAVAILABLE: waitForServer,
        STOP: stop,
      },
    },
    refreshingActiveToken: {
      on: {
        REFRESH_SUCCESS: authorize,
        REFRESH_TEMPORARY_FAILED: waitForServer,
        REFRESH_FAILED: { target: 'unauthorized', actions: 'setRefreshFailed' },
        STOP: stop,
      },
    },
    authorized: {
      type: 'parallel',
      on: {
        // Without a target: entering the state anew would end a running refresh.
        ACTIVE_TOKEN_AVAILABLE: { actions: accept },
        ACTIVE_AUTH_MISSING: missAuthorization,
        RESET: stop,
      },
      states: {
        auth: { initial: 'active', states: { active: {} } },
        backgroundRefresh: {
          initial: 'idle',
          states: {
            idle: { on: { BG_REFRESH_START: { target: 'checkingServer', actions: accept } } },
            checkingServer: {
              on: {
                ...duringBackgroundRefresh,
                BG_SERVER_AVAILABLE: 'refreshing',
                BG_SERVER_UNAVAILABLE: { target: 'waitingServer', actions: 'setServerUnavailableError' },
              },
            },
            refreshing: {
              on: {
                ...duringBackgroundRefresh,
                BG_REFRESH_SUCCESS: { target: 'idle', actions: accept },
                BG_REFRESH_TEMPORARY_FAILED: { target: 'waitingServer', actions: 'setServerUnavailableError' },
              },
            },
            waitingServer: {
              on: {
                ...duringBackgroundRefresh,
                BG_SERVER_AVAILABLE: { target: 'refreshing', actions: 'clearRuntimeError' },
              },
            },
          },
        },
      },
    },
    unauthorized: { on: { ACTIVE_TOKEN_AVAILABLE: authorize, AUTHORIZATION_SUCCESS: authorize, RESET: reset } },
    failed: { on: { ACTIVE_AUTH_MISSING: missAuthorization, RESET: reset } },
  },
});
