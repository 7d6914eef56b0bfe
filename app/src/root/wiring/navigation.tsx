/*
 * Creates the navigation store with its helpers and registers the effects that tie routes to
 * calls, streams, registration and the profile. `createNavigation` has to run first, because both
 * toggle functions work on the store it makes. Conditions are handed to the rules as functions, so
 * a rule reads the state of the moment and not the state at wiring time. Some rules also get a way
 * out, such as `toDialpad` or `toContacts`.
 */
import {
  createNavigationHelpers,
  createNavigationStore,
  defineLeaveGroupCallRouteWhenNotAllowed,
  defineMakeAvailableContactsAndAddressBookRoutes,
  defineToggleCallHistoryRoute,
  defineToggleConnectionProfilesRoute,
  defineToggleDtmfDialpadRoute,
  defineToggleEditDisplayNameRoute,
  defineToggleGroupsRoute,
  defineToggleSettingsRoute,
  defineToggleStreamsRoute,
  HOME_ROUTE,
  SESSION_DTMF_DIALPAD_ROUTE,
  USER_DTMF_DIALPAD_ROUTE,
  type NavigationHelpers,
  type NavigationStore,
} from '../../navigation';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    navigationStore: NavigationStore;
    navigation: NavigationHelpers;
  }
}

/**
 * Several rules receive the whole `parts` object, so a name listed here may be used only inside a
 * rule. Check the rules before removing one.
 */
type RuleInputs =
  | 'effect'
  | 'navigationStore'
  | 'sessionConnectionStateStore'
  | 'userConnectionStateStore'
  | 'hasCallInProgress'
  | 'hasActiveStream';

export function createNavigation({
  constructOwnedModel,
  connectionSettingsStore,
}: Needs<'constructOwnedModel' | 'connectionSettingsStore'>): Needs<'navigationStore' | 'navigation'> {
  const navigationStore = constructOwnedModel(() => createNavigationStore());
  // Home is activated before the helpers are made and before the store is returned, so whoever
  // receives them finds a route already activated.
  navigationStore.activateRoute(HOME_ROUTE.id);
  return {
    navigationStore,
    navigation: createNavigationHelpers(navigationStore, connectionSettingsStore.getCurrentConnectionProfile),
  };
}

export function toggleRoutesByCall(parts: Needs<RuleInputs>): void {
  const { effect, navigationStore } = parts;
  const tonePads = [
    [SESSION_DTMF_DIALPAD_ROUTE, parts.sessionConnectionStateStore],
    [USER_DTMF_DIALPAD_ROUTE, parts.userConnectionStateStore],
  ] as const;
  // Each dialpad is paired with its own connection. A call on the user connection alone makes
  // `hasCallActive` true for the user's pad, while the session's pad goes on asking the session
  // state.
  for (const [DTMF_DIALPAD_ROUTE, { state }] of tonePads) {
    const hasCallActive = () => state.hasCallActive();
    effect(() => defineToggleDtmfDialpadRoute({ navigationStore, DTMF_DIALPAD_ROUTE, hasCallActive }));
  }
  effect(() => defineToggleEditDisplayNameRoute(parts));
}

export function toggleRoutesByStores(
  parts: Needs<
    | RuleInputs
    | 'navigation'
    | 'connectionSettingsStore'
    | 'contactsStore'
    | 'addressBookStore'
    | 'callHistoryStore'
    | 'profileStore'
  >,
): void {
  const { effect, navigationStore, connectionSettingsStore, profileStore } = parts;
  const { toDialpad, toContacts } = parts.navigation;
  const user = parts.userConnectionStateStore.state;
  const session = parts.sessionConnectionStateStore.state;
  const isRegisteredUser = () => connectionSettingsStore.isRegisteredUser;
  const isAllowGroupCall = () => profileStore.state.data.isAllowGroupCall;
  // The two connections are weighed differently: for the user just an outgoing call counts, for
  // the session also connecting and being connected. One true answer is enough, so a connected
  // session gives true with no call at all.
  const hasOutgoingCallInProgress = () =>
    user.hasOutgoingCall() || session.hasConnecting() || session.hasConnected() || session.hasOutgoingCall();

  effect(() => defineToggleStreamsRoute({ navigationStore, isRegisteredUser }));
  effect(() => defineToggleGroupsRoute(parts));
  effect(() => defineToggleSettingsRoute({ navigationStore, hasOutgoingCallInProgress }));
  effect(() => defineToggleConnectionProfilesRoute(parts));
  // The spread carries every part, and `toDialpad` is added at the top level because `parts` holds
  // it only inside `navigation`.
  effect(() => defineToggleCallHistoryRoute({ ...parts, toDialpad }));
  effect(() => defineMakeAvailableContactsAndAddressBookRoutes({ ...parts, toContacts }));
  effect(() => defineLeaveGroupCallRouteWhenNotAllowed({ navigationStore, isAllowGroupCall, toDialpad }));
}
