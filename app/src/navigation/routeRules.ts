/*
 * Turns facts about calls, streams, contacts and the user into reactions on the routes. Most rules
 * go through watchRoute, which binds one route to one predicate and a pair of handlers. Each rule
 * picks what it needs from its inputs, so one object can serve them all. Three rules lead away
 * from an open panel that can't be used any more, through toDialpad or toContacts.
 */
import { runCleanups } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { togglePredicateReaction, whenPredicateTrue } from '@pelora/framework';
import { noop } from '@pelora/utils';

import type { NavigationStore } from './NavigationStore';
import type { Route, RouteDescription } from './RouteModel';
import * as routes from './routes';

// The rules keep the routes' flags in step with the stores. Each returns its end, which leaves the flags as they are.

type Predicate = () => boolean;
type Rule<Inputs> = (inputs: Inputs & { navigationStore: NavigationStore }) => () => void;
/**
 * isAtStart lets a handler run as the rule begins, for a fact that may hold already and might not
 * change again.
 */
type Watch = { holds: Predicate; onTrue: (route: Route) => void; onFalse: (route: Route) => void; isAtStart?: boolean };

const AVAILABLE: Omit<Watch, 'holds'> = {
  onTrue: (route) => route.makeAvailable(),
  onFalse: (route) => route.makeNotAvailable(),
};
const ENABLED: Omit<Watch, 'holds'> = { onTrue: (route) => route.enable(), onFalse: (route) => route.disable() };
/**
 * The same handlers swapped: the route is shut while the predicate holds.
 */
const DISABLED: Omit<Watch, 'holds'> = { onTrue: ENABLED.onFalse, onFalse: ENABLED.onTrue };

function watchRoute(store: NavigationStore, { id }: RouteDescription, { holds, onTrue, onFalse, isAtStart }: Watch) {
  const route = store.getRouteById(id);
  // An unknown route gets an end that does nothing, so callers can end the rules all alike.
  if (!route) return noop;
  return togglePredicateReaction(
    holds,
    () => onTrue(route),
    () => onFalse(route),
    { fireImmediately: isAtStart },
  );
}

export const defineToggleDtmfDialpadRoute: Rule<{ DTMF_DIALPAD_ROUTE: RouteDescription; hasCallActive: Predicate }> = ({
  navigationStore,
  DTMF_DIALPAD_ROUTE,
  hasCallActive,
}) => watchRoute(navigationStore, DTMF_DIALPAD_ROUTE, { ...AVAILABLE, holds: hasCallActive });

/**
 * Either fact is enough: when a call ends during a stream, the route stays disabled until the
 * stream ends too.
 */
const disableDuringCallOrStream =
  (route: RouteDescription): Rule<{ hasCallInProgress: Predicate; hasActiveStream: Predicate }> =>
  ({ navigationStore, hasCallInProgress, hasActiveStream }) =>
    watchRoute(navigationStore, route, { ...DISABLED, holds: () => hasCallInProgress() || hasActiveStream() });

export const defineToggleEditDisplayNameRoute = disableDuringCallOrStream(routes.EDIT_DISPLAY_NAME_USER_SETTINGS_ROUTE);

export const defineToggleConnectionProfilesRoute = disableDuringCallOrStream(routes.SETTINGS_CONNECTION_PROFILES_ROUTE);

export const defineToggleStreamsRoute: Rule<{ isRegisteredUser: Predicate }> = ({
  navigationStore,
  isRegisteredUser,
}) => watchRoute(navigationStore, routes.STREAMS_ROUTE, { ...AVAILABLE, holds: isRegisteredUser, isAtStart: true });

export const defineToggleGroupsRoute: Rule<{
  contactsStore: { readonly isSynced: boolean; readonly isEmptyContacts: boolean };
}> = ({ navigationStore, contactsStore }) =>
  watchRoute(navigationStore, routes.GROUPS_ROUTE, {
    ...ENABLED,
    // A synced but empty list keeps the groups disabled, and so does one that becomes empty later.
    holds: () => contactsStore.isSynced && !contactsStore.isEmptyContacts,
  });

/** Settings that are open stay open. */
export const defineToggleSettingsRoute: Rule<{ hasOutgoingCallInProgress: Predicate }> = ({
  navigationStore,
  hasOutgoingCallInProgress,
}) => watchRoute(navigationStore, routes.SETTINGS_ROUTE, { ...DISABLED, holds: hasOutgoingCallInProgress });

export const defineToggleCallHistoryRoute: Rule<{
  callHistoryStore: { readonly isEmptyHistory: boolean };
  toDialpad: () => void;
}> = ({ navigationStore, callHistoryStore, toDialpad }) =>
  watchRoute(navigationStore, routes.CALL_HISTORY_ROUTE, {
    holds: () => callHistoryStore.isEmptyHistory,
    // Whether the panel is open is read here and not in the predicate, so it counts only when the
    // history becomes empty or is found empty at the start.
    onTrue: (route) => {
      route.disable();
      if (route.active) toDialpad();
    },
    onFalse: (route) => route.enable(),
    isAtStart: true,
  });

const debug = createDebugLogger('defineMakeAvailableContactsAndAddressBookRoutes');

/** The contacts open once both lists have come, or have failed to. */
export const defineMakeAvailableContactsAndAddressBookRoutes: Rule<{
  contactsStore: { readonly isSynced: boolean; readonly isFailed: boolean };
  addressBookStore: { readonly isReady: boolean; readonly isAvailable: boolean };
  toContacts: () => void;
}> = ({ navigationStore, contactsStore, addressBookStore, toContacts }) => {
  const dependent = [routes.CONTACTS_ROUTE, routes.GROUP_CALL_ROUTE].map(({ id }) => navigationStore.getRouteById(id));
  const endEnabling = togglePredicateReaction(
    () => {
      // Both entries are worked out before they are tested, so both stores are read on each run
      // and the log shows both results. Failed contacts with a ready address book give [true,
      // true], while synced contacts alone give [true, false] and keep both routes disabled.
      const processed = [contactsStore.isSynced || contactsStore.isFailed, addressBookStore.isReady];
      debug('hasAvailableToEnableRoutes: hasProcessedContacts(), hasProcessedAddressBook()', ...processed);
      return processed.every(Boolean);
    },
    () => dependent.forEach((route) => route?.enable()),
    () => dependent.forEach((route) => route?.disable()),
    { fireImmediately: true },
  );
  const endAvailability = watchRoute(navigationStore, routes.ADDRESS_BOOK_ROUTE, {
    holds: () => {
      debug('hasAvailableAddressBook: addressBookStore.isAvailable', addressBookStore.isAvailable);
      return addressBookStore.isAvailable;
    },
    onTrue: (route) => route.makeAvailable(),
    // toContacts doesn't ask whether the contacts are enabled, so the user lands there even before
    // both lists are processed.
    onFalse: (route) => {
      route.makeNotAvailable();
      if (route.active) toContacts();
    },
  });
  // Two reactions stand behind this rule, so its end has to stop both.
  return () => runCleanups([endAvailability, endEnabling], 'Failed to end the rules of the contacts');
};

export const defineLeaveGroupCallRouteWhenNotAllowed: Rule<{ isAllowGroupCall: Predicate; toDialpad: () => void }> = ({
  navigationStore,
  isAllowGroupCall,
  toDialpad,
}) => {
  const route = navigationStore.getRouteById(routes.GROUP_CALL_ROUTE.id);
  // Both halves belong to the predicate, so it also becomes true when the route is opened while
  // group calls aren't allowed. No flag is changed here.
  return route ? whenPredicateTrue(() => route.active && !isAllowGroupCall(), toDialpad) : noop;
};
