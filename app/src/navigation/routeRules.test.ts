/*
 * Runs all the route rules together on a navigation store and one observable state, and checks
 * which routes they open, shut or leave. A test starts them through startRules, may change facts
 * with its set, and then reads the accessible routes or the active one. The rules end with the
 * test, so no reaction outlives it.
 */
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';

import { createNavigationHelpers } from './createNavigationHelpers';
import { createNavigationStore } from './NavigationStore';
import * as rules from './routeRules';
import { USER_DTMF_DIALPAD_ROUTE } from './routes';

const AT_REST = {
  isCallActive: false,
  isCalling: false,
  isOutgoing: false,
  isWatching: false,
  isRegisteredUser: false,
  isAllowGroupCall: true,
  isEmptyHistory: true,
  isEmptyContacts: true,
  isSynced: false,
  isFailed: false,
  isReady: false,
  isAvailable: false,
};
type Facts = Partial<typeof AT_REST>;

function startRules(facts: Facts = {}) {
  // One object plays all three stores and backs the predicates, which works because the stores
  // share no field name. The copy keeps AT_REST unchanged.
  const state = observable({ ...AT_REST, ...facts });
  const navigationStore = createNavigationStore();
  const inputs = {
    ...createNavigationHelpers(navigationStore, () => undefined),
    navigationStore,
    DTMF_DIALPAD_ROUTE: USER_DTMF_DIALPAD_ROUTE,
    contactsStore: state,
    addressBookStore: state,
    callHistoryStore: state,
    hasCallActive: () => state.isCallActive,
    hasCallInProgress: () => state.isCalling,
    hasOutgoingCallInProgress: () => state.isOutgoing,
    hasActiveStream: () => state.isWatching,
    isRegisteredUser: () => state.isRegisteredUser,
    isAllowGroupCall: () => state.isAllowGroupCall,
  };
  // Each runtime export of the rules module is called as a rule, so a new one is covered without
  // being named here, but its inputs have to be added above.
  const ends = Object.values(rules).map((rule) => rule(inputs));
  const end = () => ends.forEach((endRule) => endRule());
  // The table test also calls end itself, so ending a rule twice has to do no harm.
  onTestFinished(end);
  // In one action, so the reactions see all the changes together and no state in between.
  const set = (change: Facts) => runInAction(() => Object.assign(state, change));
  const listAccessible = () =>
    [...navigationStore.routes.values()].filter(({ isAccessible }) => isAccessible).map(({ id }) => id);
  return { navigationStore, set, listAccessible, end };
}

const PROFILE_ROUTES = ['settings-connection-profiles', 'settings-user-edit-display-name'];

// isSynced or isReady alone opens nothing, while both open the contacts and the group call. A
// failed contact list counts as processed, so isFailed with isReady opens them too.
test.each<[Facts, opened: string[], shut: string[]]>([
  [{ isCallActive: true }, ['user-dtmf-dialpad'], []],
  [{ isCalling: true }, [], PROFILE_ROUTES],
  [{ isWatching: true }, [], PROFILE_ROUTES],
  [{ isOutgoing: true }, [], ['settings']],
  [{ isRegisteredUser: true }, ['streams'], []],
  [{ isEmptyHistory: false }, ['call-history'], []],
  [{ isSynced: true }, [], []],
  [{ isSynced: true, isEmptyContacts: false }, ['groups'], []],
  [{ isReady: true }, [], []],
  [{ isSynced: true, isReady: true }, ['contacts', 'group-call'], []],
  [{ isFailed: true, isReady: true, isAvailable: true }, ['address-book', 'contacts', 'group-call'], []],
])('%j opens %j and shuts %j, as long as it holds and the rules run', (facts, opened, shut) => {
  const { set, listAccessible, end } = startRules();
  const before = listAccessible();
  set(facts);
  const after = listAccessible();
  expect(after.filter((id) => !before.includes(id)).toSorted()).toEqual(opened);
  expect(before.filter((id) => !after.includes(id)).toSorted()).toEqual(shut);

  // At rest again, the flags have to return to where they were. Once the rules have ended, the
  // same facts must change nothing.
  set(AT_REST);
  expect(listAccessible()).toEqual(before);
  end();
  set(facts);
  expect(listAccessible()).toEqual(before);
});

test('a registered user has the streams from the start', () => {
  expect(startRules({ isRegisteredUser: true }).listAccessible()).toContain('streams');
});

// A panel is left only while it is the open one. The last row takes away three others and disables
// the settings, yet the settings stay open.
test.each<[open: string, Facts, then: string]>([
  ['call-history', { isEmptyHistory: true }, 'dialpad'],
  ['address-book', { isAvailable: false }, 'contacts'],
  ['group-call', { isAllowGroupCall: false }, 'dialpad'],
  ['settings', { isOutgoing: true, isEmptyHistory: true, isAvailable: false, isAllowGroupCall: false }, 'settings'],
])('the panel %s after %j is %s', (open, facts, then) => {
  const { navigationStore, set } = startRules({ isEmptyHistory: false, isAvailable: true });
  navigationStore.activateRoute(open, {});
  set(facts);
  expect(navigationStore.activeRoute?.id).toBe(then);
});
