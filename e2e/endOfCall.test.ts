/*
 * Watches how a call ends by the red button, by closing the window and by quitting, and what the
 * server then says about ben. The watcher asks as anna, so his status is judged from outside his
 * own client.
 */
import { PracticeDesktop } from '@pelora/desktop/fake';
import type { PracticeServer } from '@pelora/practice-server';
import { expect, onTestFinished, test } from 'vitest';

import { actAs, readLog, signIn, startServer } from './src';

const QUESTION = 'Leave the conference?';
/**
 * The position is the number that the server sends: 1 reads as inCall, 3 as registered.
 */
const STATUSES = ['offline', 'inCall', 'dnd', 'registered'];

/** What the server would tell anna about ben. */
async function watchBen(server: PracticeServer) {
  const ask = await actAs(server, 'anna');
  const read = async () => {
    type Participants = { data: { participants: { number: string }[] } };
    const { list } = await ask<{ list: { status: number }[] }>('POST', 'v2/status/check', { list: ['1002'] });
    const { participants } = (await ask<Participants>('GET', 'v1/participants/3001')).data;
    return { status: STATUSES[list[0]!.status], isInConference: participants.some(({ number }) => number === '1002') };
  };
  // Status and presence are compared together, so "registered" also demands that ben has left the
  // conference.
  return (status: string) => expect.poll(read).toEqual({ status, isInConference: status === 'inCall' });
}

test('the red button ends the call without a question, closing the window asks, and the server knows how ben is', async () => {
  const server = await startServer();
  const isKnownAs = await watchBen(server);
  await isKnownAs('offline');
  const ben = await signIn(server, 'ben');
  await isKnownAs('registered');
  await ben.joins('3001');
  await isKnownAs('inCall');

  await ben.hangsUp();
  await isKnownAs('registered');
  await ben.hasOpen();
  await ben.dialField.fill('30');
  await ben.reads('Call history (1)');

  await ben.joins('3001');
  await ben.closesWindow();
  await ben.reads(QUESTION);
  await ben.press('Yes');
  await ben.isInNoCall();
  await isKnownAs('registered');
  // Confirming the question ends the call, but the window must stay on screen.
  expect(await ben.page.evaluate(() => document.visibilityState)).toBe('visible');

  await ben.client.quit();
  await isKnownAs('offline');
});

test.skipIf(!PracticeDesktop.isPossible())('quitting in a call asks, hangs up and ends the client', async () => {
  const desktop = await PracticeDesktop.start();
  onTestFinished(() => desktop.stop());
  const server = await startServer();
  const isKnownAs = await watchBen(server);
  const ben = await signIn(server, 'ben', { environment: desktop.environment });
  await ben.joins('3001');
  await isKnownAs('inCall');

  // The menu is chosen from by id, so the entry is first looked up by its label.
  await desktop.chooseFromTray((await desktop.readTrayMenu()).find(({ label }) => label === 'Quit')!.id);
  await ben.reads(QUESTION);
  await ben.press('Yes');
  // Resolves when the process has ended; 0 means that it left normally.
  expect(await ben.client.ended).toBe(0);
  // A normal exit code is not enough: the log must also show no forced exit and no call into a
  // stopped SDK.
  expect(readLog(ben.client)).not.toMatch(/forcing application exit|SDK is not running/);
  await isKnownAs('offline');
});
