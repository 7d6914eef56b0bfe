/*
 * Plays calls between two clients on one server. The first test goes through three endings in a
 * row on the same pair of clients, so each round has to leave both idle for the next. The second
 * gives ben a desktop of its own making, whose notifications the test can read and click.
 */
import { PracticeDesktop } from '@pelora/desktop/fake';
import { expect, onTestFinished, test } from 'vitest';

import { signIn, startServer } from './src';

test('anna calls ben: he declines, she gives up, and then they talk', async () => {
  const server = await startServer();
  const [anna, ben] = await Promise.all([signIn(server, 'anna'), signIn(server, 'ben')]);
  // Resolves once ben's dialog names the caller, so whatever follows acts on a call that is
  // already ringing.
  const ring = async () => {
    await anna.dials('1002');
    await ben.page.getByRole('dialog', { name: 'Incoming call' }).getByText(/^Anna/).waitFor();
  };

  await ring();
  await ben.press('Decline');
  await anna.isInNoCall();
  await anna.reads('The person you called is not available');
  // The old dialog has to go before the next round, or `ring` could take it for the new call.
  await ben.noLongerReads('Incoming call...');

  await ring();
  await anna.hangsUp();
  await ben.noLongerReads('Incoming call...');

  await ring();
  await ben.press('Accept');
  for (const person of [anna, ben]) {
    await person.seesMovingPicture();
    await person.hears();
  }
  await ben.hangsUp();
  await anna.isInNoCall();
});

test.skipIf(!PracticeDesktop.isPossible())("a click on the desktop's notice of a missed call calls back", async () => {
  // The desktop comes first because ben's client receives its environment at the start.
  const desktop = await PracticeDesktop.start();
  onTestFinished(() => desktop.stop());
  const server = await startServer();
  const [anna, ben] = await Promise.all([
    signIn(server, 'anna'),
    signIn(server, 'ben', { environment: desktop.environment }),
  ]);
  await anna.dials('1002');
  await ben.reads('Incoming call...');
  // After a second of ringing the client brings its window to the front, and would undo a closing at that moment.
  // The page's timers run in order, and so do the shell's answers.
  await ben.page.evaluate(`new Promise((resolve) => setTimeout(resolve, 1000))
    .then(() => shellApi.sendSystemNotify())
    .catch(() => {})`);
  await ben.closesWindow();
  await ben.noLongerReads('Incoming call...');
  await anna.hangsUp();

  // Title and body are searched as one text, so it doesn't matter which of them holds the words.
  // Until the notice arrives this yields undefined, which is why it is polled before its id is
  // used.
  const findNotice = () => desktop.notifications.find(({ title, body }) => /Missed call from Anna/.test(title + body));
  await expect.poll(findNotice).toBeDefined();
  desktop.clickNotification(findNotice()!.id);
  await anna.page.getByRole('dialog', { name: 'Incoming call' }).getByText(/^Ben/).waitFor();
  await anna.press('Accept');
  await ben.seesMovingPicture();
});
