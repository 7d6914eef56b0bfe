/*
 * Drives the conferences on anna's home screen: joining, starting, scheduling, editing, stopping
 * and losing the server. In the first two tests she works in the page while `ask` queries the same
 * server under her account, so that what the server stored can be compared with what she entered.
 * The last test has no such second view: it closes the server, waits for the notice, and restarts
 * it under the running client.
 */
import { startPracticeServer } from '@pelora/practice-server';
import { expect, onTestFinished, test } from 'vitest';

import { actAs, command, type Person, signIn, startServer } from './src';

type Listed = { number: string };
type Stored = { data: { conference: { description: string; stopTime: number; settings: object } } };

/**
 * A locator is resolved anew at each use, so this one stands for whichever dialog is last in the
 * document at that moment. One constant therefore serves a whole test, also when dialogs replace
 * or cover each other.
 */
const dialogOf = ({ page }: Person) => page.getByRole('dialog').last();

/**
 * The last button of the row opens its menu. The entry is then looked up in the whole page and not
 * within the row, so its exact text must not stand elsewhere at that time.
 */
async function choosesFromRow({ page }: Person, row: string, item: string) {
  await page.getByRole('listitem').filter({ hasText: row }).first().getByRole('button').last().click();
  await page.getByText(item, { exact: true }).click();
}

test('anna joins a conference by its number, starts a quick one, and changes its settings in the call', async () => {
  const server = await startServer();
  const [anna, ask] = await Promise.all([signIn(server, 'anna', { isOfferedToInvite: true }), actAs(server, 'anna')]);
  const { page } = anna;
  const dialog = dialogOf(anna);

  await anna.press(/^Join the conference/);
  await dialog.getByRole('textbox').fill('3001');
  await page.keyboard.press('Enter');
  await anna.isInCallWith('3001');
  await anna.hangsUp();

  await anna.press(/^Start a quick conference/);
  await anna.reads('Invite or add participants');
  // The number of a quick conference isn't known beforehand. It is taken from the `conference`
  // parameter of the invitation link, and later serves to recognise the call and to ask the
  // server.
  const link = await dialog.getByRole('textbox').first().inputValue();
  const number = new URL(link).searchParams.get('conference')!;
  await page.keyboard.press('Escape');
  await anna.isInCallWith(number);

  await anna.press('Conference settings');
  // The ampersand doesn't reach the server: the stored description is expected to be "QA".
  await dialog.getByLabel('Subject').fill('Q&A');
  // This PIN is refused and the dialog stays open with what was entered, so the second one can be
  // filled in at once. The server is expected to hold it as the number 8642, not as text.
  await dialog.getByRole('textbox', { name: 'PIN code' }).fill('4711');
  await anna.press('Save');
  await anna.reads('Incorrect pin');
  await dialog.getByRole('textbox', { name: /pin/i }).fill('8642');
  await dialog.getByText("Don't display your own video").click();
  // This click brings up the completion time. The stored conference then has `shutdown` set and a
  // stop time.
  await dialog.getByText('Do not stop the conference').click();
  await anna.reads('Completion time');
  await anna.press('Save');
  await anna.reads('Settings saved');
  const { conference } = (await ask<Stored>('GET', `v1/conference/${number}`)).data;
  expect(conference).toMatchObject({
    description: 'QA',
    settings: { pin: 8642, shutdown: true, showSelfVideo: true },
  });
  // The stop time counts seconds and `Date.now()` milliseconds, hence the division.
  expect(conference.stopTime).toBeGreaterThan(Date.now() / 1000);
});

test('on a server without the editor anna schedules once, cancels, and edits beside the participants', async () => {
  const server = await startPracticeServer({ version: '2.42.0' });
  onTestFinished(server.close);
  const [anna, ask] = await Promise.all([signIn(server, 'anna', { isOfferedToInvite: true }), actAs(server, 'anna')]);
  const { page } = anna;
  const dialog = dialogOf(anna);
  const list = async () => (await ask<{ moderator: Listed[] }>('GET', 'v2/participation/conferences')).moderator;
  const before = await list();

  const held = { path: '/api/v1/temporary_conference' };
  // The request is held at the server so that the dialog can be pressed again while it is under
  // way. Waiting for "caught" makes sure that it has arrived before Enter and Escape are pressed.
  // The count of 1 on lifting shows that the double click and Enter together sent a single
  // request, and the link that follows shows that Escape didn't lose the result.
  await command(server, 'fail', { ...held, wait: true });
  await anna.press(/^Schedule a conference/);
  await anna.reads(/duration/i);
  await dialog.getByRole('button', { name: 'Schedule a conference' }).dblclick();
  await command(server, 'caught', held);
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  expect(await command(server, 'lift', held)).toEqual({ count: 1 });
  await anna.reads('Conference scheduled');
  const link = await dialog.getByLabel('Link to join').inputValue();
  const number = new URL(link).searchParams.get('conference')!;
  await anna.reads(`(${number})`);

  await anna.press(/Add participants$/);
  await page.getByTestId('add-participants-modal').waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId('add-participants-modal').waitFor({ state: 'hidden' });
  await anna.press('Cancel a conference');
  await anna.press('Yes');
  await anna.noLongerReads('Conference scheduled');
  // The list was measured before scheduling, so an equal length means that the cancelled
  // conference is gone from the server too.
  expect(await list()).toHaveLength(before.length);

  await choosesFromRow(anna, '(3001)', 'Conference settings');
  await dialog.getByText('Dora Lind').first().waitFor();
  await dialog.getByLabel('Subject').fill('Monday planning');
  await page.keyboard.press('Enter');
  await anna.reads('(3001) Monday planning');

  await choosesFromRow(anna, '(3001)', 'Conference settings');
  await anna.press('Stop conference');
  await anna.press('Yes');
  await page.getByRole('listitem').filter({ hasText: '(3001)' }).getByText('Stopped').first().waitFor();
});

test('anna sees that her server is away; it comes back knowing nobody, and she has her conferences again', async () => {
  let server = await startPracticeServer();
  // The closure matters here: `server` is assigned again after the restart, and the one to close
  // at the end is the one it holds by then.
  onTestFinished(() => server.close());
  const anna = await signIn(server, 'anna');
  await anna.reads(/^\(3001\)/);
  await server.close();
  await anna.reads('There is no connection to the server');
  await anna.button(/^Connection profiles/).waitFor();
  server = await server.restart();
  await anna.reads(/^\(3001\)/);
});
