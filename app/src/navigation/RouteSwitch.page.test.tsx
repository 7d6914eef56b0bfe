/*
 * Moves a store through the navigation helpers in a real browser, so that a helper call, the
 * location it leads to and the entry RouteSwitch draws are checked as one path.
 */
import { mount } from '@pelora/clients-ui/testing';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { createNavigationHelpers } from './createNavigationHelpers';
import { createNavigationStore } from './NavigationStore';
import { ADD_CONTACT_ROUTE, CONTACTS_ROUTE } from './routes';
import { type RouteEntry, RouteSwitch, useDecodedRouteParams } from './RouteSwitch';

const Form = () => <input aria-label="Name" defaultValue={useDecodedRouteParams().name} />;
const ENTRIES: RouteEntry[] = [
  [ADD_CONTACT_ROUTE, Form],
  [CONTACTS_ROUTE, () => <h1>Contacts</h1>],
];

test('the first entry that matches is drawn, and anew for other parameters', async () => {
  const store = createNavigationStore();
  const navigation = createNavigationHelpers(store, () => undefined);
  const { container } = mount(<RouteSwitch navigationStore={store} entries={ENTRIES} />);
  expect(container.innerHTML).toBe('');

  navigation.toGroups();
  // The groups have no entry of their own here. Their url lies below that of the contacts, so the
  // contacts' view is drawn.
  await expect.element(page.getByRole('heading', { name: 'Contacts' })).toBeVisible();

  const name = page.getByRole('textbox', { name: 'Name' });
  navigation.toAddContact({ name: '50%' });
  // Decoding "50%" a second time would throw, as no hex digits follow the percent sign.
  await expect.element(name).toHaveValue('50%');
  await name.fill('Anna');
  // defaultValue counts only when the input mounts, so "Ben" can replace the typed "Anna" only if
  // new parameters mount a new form.
  navigation.toAddContact({ name: 'Ben' });
  await expect.element(name).toHaveValue('Ben');
});
