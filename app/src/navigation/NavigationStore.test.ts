/*
 * Tests the navigation store together with its real routes, the path functions and the navigation
 * helpers. Each test builds its own store through `start`, so no history is carried over. They
 * open routes by id or by helper, then compare the active route, the pathname or the ends of the
 * history.
 */
import { autorun } from 'mobx';
import { destroy } from 'mobx-state-tree';
import { expect, onTestFinished, test } from 'vitest';

import { createNavigationHelpers, type NavigationHelpers } from './createNavigationHelpers';
import { createNavigationStore } from './NavigationStore';
import { matchPath, type RouteParams } from './paths';
import * as routes from './routes';

/**
 * `profile` is what the helpers get as the current connection profile; most tests need none.
 */
function start(profile?: { uuid: string }) {
  const store = createNavigationStore();
  const getPath = () => store.router.location!.pathname;
  return { store, getPath, navigation: createNavigationHelpers(store, () => profile) };
}

test('each route is the only active one when opened, and is found again by its location', () => {
  const { store, navigation } = start();
  const activeIds = () => [...store.routes.values()].filter(({ active }) => active).map(({ id }) => id);
  // The map is keyed by id, so two routes with the same id would make it smaller than the list of
  // exports.
  expect(store.routes.size).toBe(Object.keys(routes).length);
  for (const { id } of Object.values(routes)) {
    // Every route gets a `uuid`, because one with parameters can't be opened without them.
    store.activateRoute(id, { uuid: 'u1' });
    expect(activeIds()).toEqual([id]);
    navigation.toSettings();
    // Going back finds the route by its path instead of its id. The first match wins, and a route
    // with parameters matches by the part before its first colon, so this fails if one route hides
    // another.
    store.goBack();
    expect(activeIds()).toEqual([id]);
  }
});

const PROFILES = '/settings/settings-connection-profiles';

// Each row holds the expected path, the helper call and the parameters read back. Values are
// encoded, so a comma or slash inside one doesn't split it, and a missing value leaves its place
// empty, as in "1//a%40b". Half of a surrogate pair, which `encodeURIComponent` would refuse,
// becomes U+FFFD. The boolean comes back as the string "true".
test.each<[path: string, open: (navigation: NavigationHelpers) => void, params: RouteParams]>([
  ['/dialpad/group-call', (to) => to.toGroupCall([]), {}],
  ['/dialpad/group-call101%2C102', (to) => to.toGroupCall(['101', '102']), { numbers: '101,102' }],
  ['/contacts/add-contact100', (to) => to.toAddContact({ number: '100' }), { number: '100' }],
  ['/contacts/add-contact/50%25%20a%2Fb', (to) => to.toAddContact({ name: '50% a/b' }), { name: '50% a/b' }],
  ['/contacts/add-contact/%EF%BF%BD', (to) => to.toAddContact({ name: '😀'.slice(0, 1) }), { name: '\uFFFD' }],
  [
    '/contacts/add-contact1//a%40b',
    (to) => to.toAddContact({ number: '1', email: 'a@b' }),
    { number: '1', email: 'a@b' },
  ],
  ['/contacts/groups/edit-groupg1', (to) => to.toEditGroup({ uuid: 'g1' }), { uuid: 'g1' }],
  [
    `${PROFILES}/edit-connection-profilep1`,
    (to) => to.activateEditOrAddCurrentConnectionProfileRoute(),
    { uuid: 'p1' },
  ],
  [
    `${PROFILES}/edit-connection-profilep2/true`,
    (to) => to.toEditSettingsConnectionProfile({ uuid: 'p2', isRegisteredUser: true }),
    { uuid: 'p2', isRegisteredUser: 'true' },
  ],
])('the panel at %s reads back what it was opened with', (path, open, params) => {
  // The profile matters to the one row that opens the current profile without naming it.
  const { store, navigation, getPath } = start({ uuid: 'p1' });
  open(navigation);
  expect(getPath()).toBe(path);
  expect(matchPath(store.activeRoute!.url, path)).toEqual(params);
});

// A url matches its own path and those below it, but only at a slash. A parameter needs a value,
// and a dot stands for itself, not for any character.
test.each([
  ['/settings', '/settings/settings-user', true],
  ['/settings', '/settings-user', false],
  ['/contacts/edit-contact:uuid', '/contacts/edit-contact', false],
  ['//a.b', '//a.b/c', true],
  ['//a.b', '//axb', false],
])('%s at %s matches: %s', (url, path, matches) => {
  // A match without parameters is an empty object, so the result has to be compared with
  // undefined.
  expect(matchPath(url, path) !== undefined).toBe(matches);
});

test('an entry closes the side column while any route of its section is open', () => {
  const { store, navigation } = start();
  const click = () => navigation.activateRouteOrHomeById('address-book', 'contacts');
  click();
  expect(store.activeRoute?.id).toBe('address-book');
  navigation.toAddressBookContactInfo({ uuid: 'c1' });
  // The open contact doesn't count as a child of the address book, so the next click can close the
  // column only by the section "contacts".
  expect(store.getRouteById('address-book')?.activeOrActiveChildren).toBe(false);
  click();
  expect(store.activeRoute?.id).toBe('');
  navigation.toEditGroup({ uuid: 'g1' });
  click();
  expect(store.activeRoute?.id).toBe('');
});

test('observers learn of both ends of the history, also when the location stays', () => {
  const { store, navigation } = start();
  let ends: boolean[] = [];
  // `autorun` runs at once, which fills `ends` before the first step, and returns its own disposer
  // for the end of the test.
  onTestFinished(autorun(() => (ends = [store.isNotExistPrevious, store.isNotExistForward])));
  navigation.toDialpad();
  expect(ends).toEqual([false, true]);
  store.goBack();
  // Already at the first entry, so this step goes nowhere and must leave both ends as they were.
  store.goBack();
  expect(ends).toEqual([true, false]);
  // The location is "/" before and after, but the entry ahead is dropped, so the second value has
  // to change from false to true.
  store.goHome();
  expect(ends).toEqual([true, true]);
});

test('an unknown id changes nothing, and an unknown location is an error', () => {
  const { store, getPath } = start();
  store.activateRoute('nowhere');
  expect(getPath()).toBe('/');
  // Pushing on the router directly doesn't change the active route; the store looks at the
  // location when it goes back, forward or home.
  store.router.push('/nowhere');
  store.activateRoute('dialpad');
  expect(() => store.goBack()).toThrow("Can't find and set route with url: /nowhere");
  // The lookup throws before any route is deactivated, so the last one stays active.
  expect(store.activeRoute?.id).toBe('dialpad');
  // With no routes even the first location has none, so creation itself fails.
  expect(() => createNavigationStore([])).toThrow("Can't find and set route with url: /");
});

test('a destroyed store no longer listens to its history', () => {
  const { store } = start();
  // Taken before the store is destroyed, since a dead tree shouldn't be read. A listener left on
  // this history would then try to change a dead model, and the push would throw.
  const { history } = store.router;
  destroy(store);
  expect(() => history!.push('/dialpad')).not.toThrow();
});
