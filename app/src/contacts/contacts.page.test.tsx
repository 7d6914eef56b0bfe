/*
 * Runs the contacts panel in a browser page against a test server. Steps are mostly taken through
 * the interface, by role and visible text, while the stores of the page are read for what the
 * screen doesn't tell. Where it matters that something was saved, the client is restarted and the
 * new one's stores are compared with the expected contents. Accessibility is checked again and
 * again on the way, as the panel changes its look.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import {
  findAccessibilityFaults,
  practiceProfile,
  shownMessages,
  startQuietPage,
  storeProfiles,
  type TestPage,
  waitForContacts,
  waitUntilSignedIn,
} from '../testing';
import { buildContactsExportFile } from './file/contactsFile';

const panel = page.getByRole('complementary');
/**
 * Exact, because "Address book" would otherwise match "Open Address book" too.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name });
const row = (text: string) => panel.getByRole('listitem').filter({ hasText: text });
/**
 * Covers the side panel alone; a dialog needs a check of its own.
 */
const expectAccessible = async () => expect(await findAccessibilityFaults(panel.element())).toEqual([]);

/**
 * The entry is looked for on the whole page, not just in the panel, and only once the menu has
 * been opened.
 */
async function choose(entry: string) {
  await panel.getByRole('button', { name: 'Actions' }).click();
  await page.getByText(entry, { exact: true }).click();
}

/**
 * The file input is part of the menu's entries, so the menu has to be open before a file can be
 * given to it.
 */
async function importFile(text: string) {
  await panel.getByRole('button', { name: 'Actions' }).click();
  await userEvent.upload(page.getByTitle('Import contacts'), new File([text], 'contacts.json'));
}

/**
 * Leaves out the uuids, so that the contents of different accounts can be compared. A group
 * becomes its name followed by its numbers, such as ['Project team', '1002', '2004'].
 */
const describe = ({ contactsStore }: TestPage['root']) => ({
  favorites: contactsStore.favoriteContacts.map(({ name }) => name),
  groups: contactsStore.userGroups.map(({ name, contactsList }) => [name, ...contactsList.map(({ number }) => number)]),
  count: contactsStore.allContacts.length,
});

test('anna keeps her contacts, and a client that starts afterwards has the same', async () => {
  // Set before the page starts, so that the warnings of its whole life are collected for the check
  // at the end.
  const warn = vi.spyOn(console, 'warn');
  onTestFinished(() => warn.mockRestore());
  const { root, restart } = await startQuietPage({ signedInAs: 'anna' });
  await waitForContacts(root);
  root.navigation.toContacts();
  await expect.element(panel.getByText('Favorites (3)')).toBeVisible();
  // Statuses arrive apart from the contacts, so this waits until four different ones are seen.
  await expect.poll(() => new Set(root.contactsStore.allContacts.map(({ status }) => status)).size).toBe(4);
  // Polled, since `all()` takes what is there at that moment and doesn't wait.
  await expect.poll(() => panel.getByRole('listitem').all().length).toBe(13);
  await expectAccessible();

  await choose('Add contact');
  // The leading space would be an error, but leaving the field for the next one trims it, hence
  // "Zoe" further down.
  await field('Name').fill(' Zoe');
  await field('Number').fill('20 03#1');
  await field('Email').fill('zoe@example.c');
  // Also takes the focus from the email field, which shows its error only after that.
  await panel.getByText('Favorite').click();
  await expect.element(panel.getByText('Invalid email address')).toBeVisible();
  await expect.element(button('Done')).toBeDisabled();
  await field('Email').fill('zoe@practice.example');
  await expect.element(field('Email')).not.toHaveAttribute('aria-invalid', 'true');
  await expectAccessible();
  await button('Done').click();
  // Found without the space that was typed, and with a status that came from the server after the
  // contact was made.
  await expect.poll(() => root.contactsStore.getContactByNumber('2003#1')?.status).toBe('dnd');

  await row('Ben Okafor').getByRole('button', { name: 'Edit' }).click();
  await field('Name').fill('Benjamin');
  // Ben was a favorite, so this click takes the mark away.
  await panel.getByText('Favorite').click();
  await button('Done').click();
  await row('Design review').getByRole('button', { name: 'Remove' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Yes' }).click();
  await expect.element(row('Design review')).not.toBeInTheDocument();

  const again = (await restart()).root;
  await waitForContacts(again);
  // Three favorites, less Ben and the removed Design review, plus Zoe, make two. The count stays
  // at 15, with one contact added and one removed.
  expect(describe(again)).toMatchObject({ favorites: ['Fatima Haddad', 'Zoe'], count: 15 });
  expect(again.contactsStore.getContactByNumber('1002')?.name).toBe('Benjamin');
  // Neither the removed contact nor, at the end of the first client, a store is touched once it is dead.
  expect(warn.mock.calls).toEqual([]);
});

test('anna keeps her groups, and a client that starts afterwards has the same', async () => {
  const { root, restart } = await startQuietPage({ signedInAs: 'anna' });
  await waitForContacts(root);
  root.navigation.toContacts();
  await choose('Add group');
  await field('Name').fill('Pair');
  // A name alone isn't enough for a group; it needs a participant too.
  await expect.element(button('Done')).toBeDisabled();
  await field('Search participants').fill('design');
  await row('Design review').click();
  // The search is over then, but not the choice.
  await field('Search participants').click();
  // Enter in the search field must not submit the form: the name is still there, and no group
  // "Pair" exists yet.
  await userEvent.keyboard('{Enter}');
  await expect.element(field('Name')).toHaveValue('Pair');
  expect(describe(root).groups.map(([name]) => name)).not.toContain('Pair');
  await expectAccessible();
  await button('Done').click();
  // Opens the group, which the menu entry chosen below then deletes; it is missing from the list
  // after the restart.
  await row('Engineers').click();
  await expectAccessible();
  await waitForContacts(root);
  await choose('Delete group');
  await row('Project team').click();
  await waitForContacts(root);
  await choose('Edit group');
  // Switches Clara's membership; the group then counts two participants, the 1002 and 2004 of the
  // last check.
  await row('Clara Weiss').click();
  await button('Done').click();
  await expect.element(row('Project team')).toHaveTextContent('Participants: 2');
  await expectAccessible();

  const again = await restart();
  await waitForContacts(again.root);
  // Compared in full and in order, so a leftover "Engineers" or a lost participant would fail
  // here.
  expect(describe(again.root).groups).toEqual([
    ['Project team', '1002', '2004'],
    ['Pair', '3002#4711'],
  ]);
});

test("each account and the computer have contacts of their own, and anna's file brings hers to the others", async () => {
  // Three profiles in one client: anna, ben, and one without an account, which is chosen below as
  // "guest".
  const { root, server, restart } = await startQuietPage({
    stored: (own) => ({
      appSettingsStore: { mode: 'WORKSPACE' },
      ...storeProfiles('Anna', practiceProfile(own, 'anna'), practiceProfile(own, 'ben'), practiceProfile(own)),
    }),
  });
  await waitForContacts(root);
  // Taken, like the export file, before Aaron is added, so neither contains the change that fails.
  const annas = describe(root);
  const { body } = buildContactsExportFile(root.contactsStore);

  // A change that can't be saved stays on the screen, and doesn't keep anna from leaving.
  await server.command('fail', { path: '/api/v1/ws_contacts', method: 'PUT', status: 503 });
  root.navigation.toContacts();
  root.contactsStore.addContact({ name: 'Aaron', number: '7' });
  await expect.element(panel.getByText('Sync error')).toBeVisible();
  // While the contacts aren't synced, they can be seen but not edited.
  await expect.element(row('Aaron').getByRole('button', { name: 'Edit' })).toBeDisabled();
  expect(shownMessages(root).filter((id) => id === 'contactsError')).toHaveLength(1);
  await expect.element(page.getByText('Contacts: the server is temporarily unavailable')).toBeVisible();

  // Leaves anna while her change is still unsaved; the message about it has to appear although
  // another profile is shown by then.
  root.connectionSettingsStore.setCurrentConnectionProfile({ uuid: 'guest' });
  await waitForContacts(root);
  await server.command('lift');
  await expect.element(page.getByText('The latest changes to the contacts of “anna” were not saved')).toBeVisible();
  // Neither Aaron nor any other contact of anna's has come along to the guest.
  await expect.element(panel.getByText('No contacts')).toBeVisible();
  // A contact without a number makes the import fail with a message; the proper file is taken
  // afterwards.
  await importFile('[{"name": "No number"}]');
  await expect.element(page.getByText("Couldn't import the contacts file")).toBeVisible();
  await importFile(body);
  await expect.element(panel.getByText('Favorites (3)')).toBeVisible();

  root.connectionSettingsStore.setCurrentConnectionProfile({ uuid: 'ben' });
  await waitForContacts(root);
  // Ben has one contact of his own before the import, which shows later whether importing adds or
  // replaces.
  expect(describe(root)).toEqual({ favorites: [], groups: [], count: 1 });
  await importFile(body);
  await expect.element(panel.getByText('Favorites (3)')).toBeVisible();

  const again = (await restart()).root;
  await waitUntilSignedIn(again);
  await waitForContacts(again);
  // Ben was the last profile chosen, and the restarted client opens with him. His one contact and
  // anna's 15 make 16, with her favorites and groups.
  expect(describe(again)).toEqual({ ...annas, count: 16 });
  for (const uuid of ['guest', 'anna']) {
    again.connectionSettingsStore.setCurrentConnectionProfile({ uuid });
    await waitForContacts(again);
    // The guest began empty and so has just what anna has. Anna herself is back to the contents
    // before Aaron, whose saving failed.
    expect(describe(again)).toEqual(annas);
  }
});

test("the server's address book is folded, searched, enlarged and copied from", async () => {
  const { root } = await startQuietPage({ signedInAs: 'anna' });
  await waitForContacts(root);
  root.navigation.toContacts();
  await button('Address book').click();
  await button('Open all folders').click();
  await expect.element(panel.getByText('Meeting room East')).toBeVisible();
  // Read from the store, as the presence must have reached the book and not just the user's own
  // contacts.
  expect(root.addressBookStore.getContactByNumber('2003')?.status).toBe('dnd');
  // The end of the tree is drawn only once it is scrolled to.
  await expect.element(panel.getByText('Partners')).not.toBeInTheDocument();
  // Far more than the height of the list; the browser stops at its end.
  document.querySelector('.address-book__body')!.scrollTop = 100_000;
  await expect.element(panel.getByText('Ben Okafor')).toBeVisible();
  await expect.element(panel.getByText('Anna Berg')).not.toBeInTheDocument();
  await expectAccessible();

  await button('Open Address book').click();
  const dialog = page.getByRole('dialog', { name: 'Address book' });
  await expect.element(dialog.getByText('Open all folders')).toBeVisible();
  await dialog.getByRole('textbox').fill('nobody');
  await expect.element(dialog.getByText('No items matched')).toBeVisible();
  // The dialog lies outside the panel, so the shared check wouldn't cover it.
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  // Closing must give the focus back to the button that opened the dialog.
  await expect.element(button('Open Address book')).toHaveFocus();

  // In capitals, because the search has to ignore case.
  await panel.getByRole('textbox').fill('ROOM 111');
  await panel.getByText('2111').click();
  await expect.element(panel.getByText('Room 111, floor 2')).toBeVisible();
  await expectAccessible();
  await button('Add to Contacts').click();
  // Nothing is typed into the form, so the name and email compared below can only have come from
  // the card.
  await button('Done').click();
  const { name, email } = root.addressBookStore.getContactByNumber('2111')!;
  expect(root.contactsStore.getContactByNumber('2111')).toMatchObject({ name, email });
});

test("the directory system's book is walked through, and the server's isn't asked for", async () => {
  // May use `leaf` before its declaration, as it is first called after it.
  const group = (name: string, groups: ReturnType<typeof leaf>[]) => ({ ...leaf(name), groups });
  // The abbreviation is the name in capitals, which tells a button labelled "HARBOUR" from one
  // labelled "Harbour". The number comes from the length of the name: Dock gets 94, Harbour 97.
  const leaf = (name: string) => ({
    uuid: name,
    name,
    abbr: name.toUpperCase(),
    groups: [] as never[],
    contacts: [{ uuid: `of ${name}`, name: `Clerk of ${name}`, number: `9${name.length}`, abbr: '' }],
  });
  const addressBook = [{ ...leaf('North'), groups: [group('Harbour', [leaf('Dock')])] }, leaf('South')];
  const { root } = await startQuietPage({ signedInAs: 'ben', shellApi: { configORMA: { settings: {}, addressBook } } });
  await waitForContacts(root);
  // One clerk for each of four groups. North and South both give the number 95, and yet both are
  // counted.
  expect(root.addressBookStore.allContacts).toHaveLength(4);
  root.navigation.toAddressBook();

  await button('North').click();
  await button('HARBOUR').click();
  await expect.element(panel.getByText('Clerk of Harbour')).toBeVisible();
  await expect.element(button('South')).not.toBeInTheDocument();
  await expectAccessible();
  // Jumps from Harbour up to North through the menu. That counts as a step of its own, so Back
  // leads to Harbour, where Dock is, and Forward to North again.
  await choose('North');
  await expect.element(panel.getByText('Clerk of North')).toBeVisible();
  await button('Back').click();
  await expect.element(button('Dock')).toBeVisible();
  await button('Forward').click();
  await expect.element(button('Harbour')).toBeVisible();
  await panel.getByRole('textbox').fill('south');
  await expect.element(panel.getByText('Clerk of South')).toBeVisible();
  await button('Clear').click();
  await panel.getByRole('button', { name: 'Home' }).click();
  // Going home leaves nothing to go forward to.
  await expect.element(button('Forward')).toBeDisabled();
  await button('All contacts').click();
  // Dock lies two levels below North, so the flat list must reach into nested groups.
  await expect.element(panel.getByText('Clerk of Dock')).toBeVisible();
});
