/*
 * Checks the navigation bar in a real browser page, in three scopes. showBar mounts the bar alone,
 * with a real navigation store and fixed badges, for the order, badges and click targets of the
 * items. The account menu is tested inside the whole page that startTestPage brings up, because
 * its entries lead to routes and to the guided tour. The last table calls the account functions
 * directly and draws nothing.
 */
import { mount } from '@pelora/clients-ui/testing';
import { observable, runInAction } from 'mobx';
import { destroy } from 'mobx-state-tree';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';

import { createNavigationHelpers, createNavigationStore, routes } from '../navigation';
import { onFullTourRequested } from '../shared';
import { findAccessibilityFaults, IN_WORKSPACE, startTestPage } from '../testing';
import { type Account, getAccountInitials, getAccountStatus } from './account';
import { BAR_ITEMS } from './barItems';
import { NavigationBar } from './NavigationBar';

/**
 * The three fixed participant counts differ from one another, so the expected text tells apart
 * items that share one label. Only the counts held in the observable can change during a test.
 */
function showBar() {
  const navigationStore = createNavigationStore();
  onTestFinished(() => destroy(navigationStore));
  const counts = observable({ participants: 0, streams: 0 });
  const { container } = mount(
    <NavigationBar
      navigationStore={navigationStore}
      activateRouteOrHomeById={createNavigationHelpers(navigationStore, () => undefined).activateRouteOrHomeById}
      counters={{
        participants: () => counts.participants,
        conferenceParticipants: () => 2,
        sessionConferenceParticipants: () => 3,
        streamParticipants: () => 150,
        streams: () => counts.streams,
      }}
      svgLogo=""
      AccountNavigationMenu={() => null}
      CommandSearch={() => null}
      UserChatBadge={() => '(user)'}
      SessionChatBadge={() => '(session)'}
      StreamChatBadge={() => '(stream)'}
      QuilloBadge={() => '(new)'}
    />,
  );
  // The icons are removed from a copy, because taking them out of the live elements would change
  // what React manages. Soft hyphens go too, so that expected texts can be written plainly.
  const textOf = (item: Element) => {
    const copy = item.cloneNode(true) as Element;
    for (const icon of copy.querySelectorAll('[aria-hidden]')) icon.remove();
    return item.matches('.nav-divider') ? '|' : copy.textContent.replaceAll('\u00AD', '');
  };
  const items = () => [...container.querySelectorAll('nav > *')].map(textOf).filter(Boolean).join(' ');
  const route = ({ id }: { id: string }) => navigationStore.getRouteById(id)!;
  return { navigationStore, counts, items, route };
}

test('items appear in their order and with their badges as their routes become available', async () => {
  const { counts, items, route } = showBar();
  expect(items()).toBe('Dial Contacts Call history');

  // With everything available, a count of 0 leaves the plain label, 2 and 3 stand before theirs,
  // and 150 is cut to 99+.
  for (const item of BAR_ITEMS) route(item.route).makeAvailable();
  await expect
    .poll(items)
    .toBe(
      'Participants 2Participants 3Participants (user)Chat (session)Chat (stream)Chat | 99+Participants ' +
        'DTMF commands | DTMF commands | Settings Audio channels Participants PIN code PIN code Dial (new)Quillo ' +
        'Contacts Call history Broadcasts',
    );
  // One action changes both counts together. The pattern is anchored at both ends, so the 5 must
  // be on the first item and the 1 on the last.
  runInAction(() => Object.assign(counts, { participants: 5, streams: 1 }));
  await expect.poll(items).toMatch(/^5Participants .* 1Broadcasts$/);
});

test('the contacts item stands for the address book too', async () => {
  const { navigationStore, route } = showBar();
  // The optional character in the middle lets the name match with a soft hyphen in it, which
  // textOf strips elsewhere.
  const contacts = page.getByRole('button', { name: /Con.?tacts/ });
  // The item is drawn from the start, but neither its own route nor the address book can be opened
  // yet.
  await expect.element(contacts).toBeDisabled();

  route(routes.ADDRESS_BOOK_ROUTE).makeAvailable();
  await contacts.click();
  expect(navigationStore.activeRoute?.id).toBe(routes.ADDRESS_BOOK_ROUTE.id);
  // A click on the item whose route is already open leads home.
  await contacts.click();
  expect(navigationStore.activeRoute?.id).toBe(routes.HOME_ROUTE.id);

  // With the address book gone, the same item falls back to its own route, which has to be enabled
  // first.
  route(routes.ADDRESS_BOOK_ROUTE).makeNotAvailable();
  route(routes.CONTACTS_ROUTE).enable();
  await contacts.click();
  expect(navigationStore.activeRoute?.id).toBe(routes.CONTACTS_ROUTE.id);
});

test('the account menu closes on a choice, and without the settings only notifications and help are left', async () => {
  const { root, show } = await startTestPage({ stored: IN_WORKSPACE });
  show();
  const entry = (hasText: string) => page.getByRole('listitem').filter({ hasText });
  const openMenu = () => page.getByRole('button', { name: 'Account menu' }).click();
  await openMenu();
  await expect.element(entry('Gus Guest').getByRole('img', { name: 'No connection is set up' })).toBeVisible();
  expect(await findAccessibilityFaults()).toEqual([]);
  await entry('Gus Guest').click();
  expect(root.navigationStore.activeRoute?.id).toBe(routes.ADD_SETTINGS_CONNECTION_PROFILE_ROUTE.id);
  // The help entry is part of the open menu, so its absence shows that the choice has closed it.
  await expect.element(entry('Help')).not.toBeInTheDocument();

  root.navigationStore.getRouteById(routes.SETTINGS_ROUTE.id)?.disable();
  await openMenu();
  for (const name of ['Gus Guest', 'Change profile', 'Settings'])
    await expect.element(entry(name).getByRole('button')).toBeDisabled();
  await expect.element(entry('Notifications').getByRole('button')).toBeEnabled();
  // The subscription must exist before the click, or the request would pass unheard. If none
  // comes, the promise stays pending and the test fails by its timeout.
  const isAsked = new Promise<void>((resolve) => onTestFinished(onFullTourRequested(resolve)));
  await entry('Help').click();
  await isAsked;
});

// A blank display name is passed over for the number, so 1001 gives 10. Without a registered user
// the number is ignored, and the status follows isReadyForConnection instead of isConnected.
test.each<[Partial<Account>, string, string | undefined]>([
  [{ isRegisteredUser: true, isConnected: true, displayName: 'Anna Berg', authUserNumber: '1001' }, 'active', 'AB'],
  [{ isRegisteredUser: true, isReadyForConnection: true, displayName: ' ', authUserNumber: '1001' }, 'inactive', '10'],
  [{ isReadyForConnection: true, authUserNumber: '1001' }, 'connected', undefined],
  [{ isConnected: true }, 'disconnected', undefined],
])('the avatar of %o is %s, with the initials %s', (facts, status, initials) => {
  const account = { isRegisteredUser: false, isConnected: false, isReadyForConnection: false, ...facts };
  expect([getAccountStatus(account), getAccountInitials(account)]).toEqual([status, initials]);
});
