/*
 * Follows anna's contacts into calls: she exports them, calls a group, calls from a card, and adds
 * people to calls that are running. The panels are worked through the page, while the people
 * present are read from the server, so a call counts as joined once the server lists them. Each
 * test gets its own server through meetWithServer, which keeps the conferences of one out of the
 * other.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import { expect, test } from 'vitest';

import { actAs, type Person, signIn, startServer } from './src';

const PATIENCE = { timeout: 60_000 };

const panelOf = ({ page }: Person) => page.getByRole('complementary');
const rowOf = (person: Person, text: string) => panelOf(person).getByRole('listitem').filter({ hasText: text });
const pressInPanel = (person: Person, name: string) =>
  panelOf(person).getByRole('button', { name, exact: true }).click();

/** A second click would close a panel that has opened by itself. */
const open = (person: Person, route: string) =>
  person.page.getByTestId(`navigation-item-${route}`).evaluate((item: HTMLElement) => {
    // Check and click run in one go inside the page, so the panel cannot open between them.
    if (!item.ariaCurrent) item.click();
  });

/**
 * Each number replaces the last search, so the picks have to survive a change of the filter.
 */
async function pick(person: Person, ...numbers: string[]) {
  for (const number of numbers) {
    await panelOf(person).getByRole('textbox').fill(number);
    await rowOf(person, number).first().click();
  }
}

const answer = (person: Person) => person.press('Accept');

async function meetWithServer() {
  const server = await startServer();
  const [anna, ben, ask] = await Promise.all([signIn(server, 'anna'), signIn(server, 'ben'), actAs(server, 'anna')]);
  /** Who is in the conference that anna has made last. */
  const listPresent = async () => {
    const { moderator } = await ask<{ moderator: { number: string }[] }>('GET', 'v2/participation/conferences');
    type Answer = { data: { participants: { number: string }[] } };
    const { data } = await ask<Answer>('GET', `v1/participants/${moderator.at(-1)?.number}`);
    // Sorted as text, since the server's order is not relied on. Callers must therefore pass their
    // numbers in ascending order.
    return data.participants.map(({ number }) => number).toSorted();
  };
  // Compares the full list, so an unexpected extra person fails it just as a missing one does.
  const allMeet = (...numbers: string[]) => expect.poll(listPresent, PATIENCE).toEqual(numbers);
  return { anna, ben, allMeet };
}

test('anna exports her contacts, calls a group, adds somebody to it, and finds it in her history', async () => {
  const { anna, ben, allMeet } = await meetWithServer();
  await open(anna, 'contacts');
  await pressInPanel(anna, 'Contacts');
  await pressInPanel(anna, 'Actions');
  await anna.page.getByText('Export contacts').click();
  // The exact name is awaited, so the file is not read while the folder is empty or holds
  // something under another name.
  await expect.poll(() => readdirSync(anna.client.downloads), PATIENCE).toEqual(['contacts.json']);
  expect(JSON.parse(readFileSync(join(anna.client.downloads, 'contacts.json'), 'utf8')).contacts).toHaveLength(15);

  await Promise.all([open(anna, 'dialpad'), open(ben, 'dialpad')]);
  await anna.dialField.fill('Design r');
  await anna.reads(/^Contacts\s\(/);
  await anna.dialField.press('Tab');
  // Completion turns the typed name into the conference's number and, after the hash, its PIN.
  await expect.poll(() => anna.dialField.inputValue()).toBe('3002#4711');
  await ben.dialField.waitFor();
  // A count does not wait, so ben's dial field is awaited first; otherwise 0 could just mean a
  // page not yet drawn.
  expect(await ben.button('Group call').count()).toBe(0);

  await anna.press('Group call');
  await pick(anna, '1002', '2004');
  await pressInPanel(anna, 'Call');
  // Ben is the one the test has to answer for; 2004 joins without a step here.
  await answer(ben);
  await allMeet('1001', '1002', '2004');

  await open(anna, 'user-participants');
  await rowOf(anna, 'Fatima Haddad').waitFor();
  await panelOf(anna).getByRole('button', { name: 'Actions' }).first().click();
  await anna.page.getByText('Add participants from contacts').click();
  await anna.reads('Selected 0/130');
  await pick(anna, '2101', '2131');
  await pressInPanel(anna, 'Add');
  await allMeet('1001', '1002', '2004', '2101', '2131');

  await open(anna, 'call-history');
  await rowOf(anna, 'Ben Okafor, Fatima Haddad').click();
  // The entry brings back the two people of the original call, not the two added later.
  await anna.reads('Selected 2/134');
});

test('anna calls ben from his card and adds a third, and all three end up in one conference', async () => {
  const { anna, ben, allMeet } = await meetWithServer();
  await open(anna, 'contacts');
  await pressInPanel(anna, 'Address book');
  await panelOf(anna).getByRole('textbox').fill('ben@');
  await panelOf(anna).getByText('Ben Okafor').click();
  await pressInPanel(anna, 'Call');
  await answer(ben);
  await anna.isInCallWith('1002');

  await open(anna, 'participants-peer-to-peer');
  await rowOf(anna, 'Ben Okafor').waitFor();
  await pressInPanel(anna, 'Add participants');
  await anna.reads('Selected 0/132');
  await pick(anna, '2004');
  await pressInPanel(anna, 'Add');
  // A third person turns the call of two into a conference, and both of the first two have to
  // accept again.
  await Promise.all([answer(anna), answer(ben)]);
  await allMeet('1001', '1002', '2004');
});
