/*
 * Plays one conference chat between a signed-in person and a guest on a fresh server, then checks
 * in a second test that a click on a desktop notice opens the chat. The steps of the first test
 * build on one another: the outage and the clearing both look for the greeting sent at the start.
 * The helpers search inside a person's chat panel, so that panel has to be open before write or
 * moderate is called. Trouble is caused on the server through command, and its effect is read from
 * the pages.
 */
import { PracticeDesktop } from '@pelora/desktop/fake';
import { expect, onTestFinished, test } from 'vitest';

import { actAs, command, followLinkAsGuest, type Person, signIn, startServer } from './src';

const PATIENCE = { timeout: 30_000 };

const panelOf = ({ page }: Person) => page.getByTestId(/-chat-panel$/);
const inputOf = ({ page }: Person) => page.getByPlaceholder('Your message...');
const messageOf = (person: Person, text: string) => panelOf(person).getByRole('listitem').filter({ hasText: text });

/**
 * Returns once the text stands in the writer's own list, which says nothing about the other
 * person; callers wait for that separately.
 */
async function write(person: Person, text: string) {
  await inputOf(person).fill(text);
  await inputOf(person).press('Enter');
  await messageOf(person, text).waitFor();
}

async function moderate(person: Person, entry: string) {
  await panelOf(person).getByRole('button', { name: 'Actions' }).click();
  await person.page.getByText(entry, { exact: true }).click();
}

test('anna and a guest write, vote and moderate, and the chat comes back after trouble', async () => {
  const server = await startServer();
  const [anna, greta] = await Promise.all([
    signIn(server, 'anna', { parameters: ['pelora://3001'] }),
    followLinkAsGuest(server, '3001'),
  ]);
  await Promise.all([anna.isInCallWith('3001'), greta.isInCallWith('3001')]);

  await anna.press('Chat');
  await inputOf(anna).fill('Hello');
  // Shift+Enter breaks the line instead of sending, so the greeting and the emoji travel as one
  // message, as the pattern below expects.
  await inputOf(anna).press('Shift+Enter');
  await anna.press('Select emoji');
  await anna.page.locator('.emoji-picker-full__item', { hasText: '😀' }).click();
  await inputOf(anna).press('Enter');
  // The count sits beside the button, in its parent element, and is read before greta opens the
  // chat. It is 1 because both lines are one message.
  await greta.button('Chat').locator('..').getByText('1', { exact: true }).waitFor();
  await greta.press('Chat');
  expect(await messageOf(greta, 'Hello').innerText()).toMatch(/Hello\n😀\s+Anna.*\s+.*\d:\d\d/);
  expect(await greta.button('Delete message').count()).toBe(0);

  await write(greta, 'A slip');
  await messageOf(anna, 'A slip').getByText('Greta').waitFor();
  await greta.press('Delete message');
  await messageOf(anna, 'A slip').waitFor({ state: 'detached' });

  await anna.press('Add poll');
  await anna.page.getByLabel('Poll topic').fill('Lunch?');
  await anna.page.getByPlaceholder('Option 1').fill('Soup');
  await anna.page.getByPlaceholder('Option 2').fill('Salad');
  await anna.press('Create poll');
  const vote = async (person: Person, ...answers: string[]) => {
    for (const answer of answers) await panelOf(person).locator('label', { hasText: answer }).click();
    await person.press('Vote');
  };
  await vote(anna, 'Soup');
  await vote(greta, 'Soup', 'Salad');
  // Shares are of votes, not of voters: two for soup and one for salad make 2/3 = 66.7% and 1/3 =
  // 33.3%.
  await messageOf(anna, 'Soup (2)66.7%Salad (1)33.3%').waitFor();
  await greta.press('Reset vote');
  await vote(greta, 'Salad');
  await messageOf(anna, 'Soup (1)50%Salad (1)50%').waitFor();
  // The greeting and the poll remain; the slip is gone, and voting adds no entry.
  expect(await panelOf(anna).getByRole('listitem').count()).toBe(2);

  await command(server, 'ban/3001/1001');
  await inputOf(anna).waitFor({ state: 'detached' });
  // The ban takes anna's input away but not her list, so greta's message must still reach her.
  await write(greta, 'Still there?');
  await messageOf(anna, 'Still there?').waitFor();
  await command(server, 'ban/3001/1001', { isBanned: false });
  await inputOf(anna).waitFor();

  // Just the reading of messages fails here. The list empties, and must fill again after the lift
  // without a reload by the test.
  await command(server, 'fail', { path: '/api/v1/messages/:conference', method: 'GET', status: 503 });
  await messageOf(greta, 'Hello').waitFor({ state: 'detached' });
  await command(server, 'lift');
  await Promise.all([messageOf(greta, 'Hello').waitFor(), messageOf(anna, 'Hello').waitFor()]);

  await moderate(anna, 'Clear chat');
  await anna.press('Yes');
  await messageOf(greta, 'Hello').waitFor({ state: 'detached' });
  await moderate(anna, 'Disable chat');
  await greta.reads('Chat is disabled by the conference administrator');
  expect(await greta.button('Enable').count()).toBe(0);
  await anna.press('Enable');
  await write(greta, 'Back again');

  await anna.hangsUp();
  await anna.button('Chat').waitFor({ state: 'detached' });
});

test.skipIf(!PracticeDesktop.isPossible())("a click on the desktop's notice of a message opens the chat", async () => {
  const desktop = await PracticeDesktop.start();
  onTestFinished(() => desktop.stop());
  const server = await startServer();
  const ben = await signIn(server, 'ben', { parameters: ['pelora://3001'], environment: desktop.environment });
  // The chat button shows that ben is in the conference before his window is hidden.
  await ben.button('Chat').waitFor();
  // Minimising takes a window manager, which the display of the tests lacks.
  await ben.page.evaluate('shellApi.sendHideToTray()');
  const anna = await actAs(server, 'anna');
  await anna('POST', 'v1/messages', { conference: '3001', message: 'Are you there?' });

  // Title and body are joined, so the phrase is found whichever of them holds it.
  const findNotice = () => desktop.notifications.find(({ title, body }) => /New Message from Anna/.test(title + body));
  await expect.poll(findNotice, PATIENCE).toBeDefined();
  desktop.clickNotification(findNotice()!.id);
  await messageOf(ben, 'Are you there?').waitFor();
});
