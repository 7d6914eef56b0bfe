/*
 * Takes conferences through their life in the form: clara creates one, and anna edits, starts,
 * stops and deletes others before she calls clara into a quick one. Pages show what people are
 * told, while requests made as anna read what the server has stored. The order matters, since
 * later steps reuse a form that earlier ones left open.
 */
import { expect, test } from 'vitest';

import { actAs, type Person, signIn, startServer } from './src';

type Stored = { data: { conference: { description: string; active: boolean; settings: object } } };

/**
 * Matches the form under both titles, so a locator made for creating also finds it when the same
 * conference is edited later.
 */
const formOf = ({ page }: Person) => page.getByRole('dialog', { name: /^(Create|Edit) conference/ });
const rowOf = ({ page }: Person, name: string) => page.getByRole('listitem').filter({ hasText: name }).first();

/**
 * Goes through the menu behind the last button of the row, and returns once the form shows its
 * first section.
 */
async function edits(person: Person, name: string) {
  await rowOf(person, name).getByRole('button').last().click();
  await person.page.getByText('Conference settings', { exact: true }).click();
  await formOf(person).getByText('Name and description').waitFor();
}

test('clara creates a conference that anna gets at once; anna edits hers, and calls clara into a quick one', async () => {
  const server = await startServer();
  const [anna, clara, ask] = await Promise.all([
    signIn(server, 'anna', { isOfferedToInvite: true }),
    signIn(server, 'clara'),
    actAs(server, 'anna'),
  ]);

  const creating = formOf(clara);
  await clara.press(/^Create a conference/);
  await creating.getByRole('textbox', { name: /^Name/ }).fill('Book club');
  await creating.getByText(/^Permanent conference/).click();
  await creating.getByText('Invite by e-mail').click();
  // The doubled comma leaves an empty entry, which the form must drop: two addresses come back,
  // joined by a comma and a space.
  await creating.getByRole('textbox', { name: 'Invited e-mails' }).fill('a@example.org,,b@example.org');
  await creating.getByTitle('Add from subscribers').click();
  await clara.page.getByRole('dialog', { name: 'Adding moderators' }).getByText('1001').click();
  await clara.page
    .getByRole('dialog', { name: 'Adding moderators' })
    .getByRole('button', { name: 'Add', exact: true })
    .click();
  await creating.getByRole('button', { name: 'Create conference' }).click();
  await Promise.all([rowOf(clara, 'Book club').waitFor(), rowOf(anna, 'Book club').waitFor()]);
  await edits(clara, 'Book club');
  expect(await creating.getByLabel('Invited e-mails').inputValue()).toBe('a@example.org, b@example.org');
  // One moderator was picked, yet the section counts two.
  await creating.getByRole('region', { name: 'Moderators (2)' }).getByText('1001').waitFor();

  await creating.getByText(/^Closed conference/).click();
  // Equal heights mean that the PIN, asked for in a closed conference, stands on one line with the
  // number.
  const topOf = async (name: RegExp) => (await creating.getByRole('textbox', { name }).boundingBox())!.y;
  expect(await topOf(/^PIN/)).toBe(await topOf(/^Conference number/));

  const form = formOf(anna);
  const read = async () => (await ask<Stored>('GET', 'v1/conference/3022')).data.conference;
  // The whole record is kept, so the comparison after saving also fails if a field other than the
  // name has changed.
  const before = await read();
  await edits(anna, 'Team retrospective');
  await form.getByRole('textbox', { name: /^Name/ }).fill('Looking back');
  await anna.press('Save changes');
  await anna.reads('Settings saved');
  expect(await read()).toEqual({ ...before, description: 'Looking back' });

  await edits(anna, 'Customer workshop');
  await form.getByRole('button', { name: 'Start conference' }).click();
  await anna.reads('Conference started');
  await edits(anna, 'Weekly planning');
  await form.getByRole('button', { name: 'Delete conference' }).click();
  await anna.reads('Delete a conference?');
  // Escape dismisses the question without deleting, and the form stays open for the stop that
  // follows.
  await anna.page.keyboard.press('Escape');
  await anna.noLongerReads('Delete a conference?');
  await form.getByRole('button', { name: 'Stop conference' }).click();
  await anna.press('Yes');
  await anna.reads('Conference stopped');
  expect((await ask<Stored>('GET', 'v1/conference/3001')).data.conference.active).toBe(false);
  await edits(anna, 'Budget talk');
  await form.getByRole('button', { name: 'Remove' }).click();
  await anna.press('Yes');
  await anna.reads('Conference deleted');
  // A deleted conference is proved by the server's 404, not just by the message on the page.
  await expect(ask('GET', 'v1/conference/3023')).rejects.toThrow('404');

  await anna.press(/^Start a quick conference/);
  const offer = anna.page.getByRole('dialog', { name: 'Invite or add participants' });
  await offer.getByRole('button', { name: 'Add from contacts' }).click();
  const picker = anna.page.getByRole('dialog', { name: 'Adding participants' });
  await picker.getByRole('textbox').fill('1003');
  await picker.getByText('1003').last().click();
  await picker.getByRole('button', { name: 'Add', exact: true }).click();
  await offer.getByText('Participants (2)').first().waitFor();
  // The number picked above is clara's, so it is her client that rings.
  await clara.reads('Incoming call');
});
