/*
 * Plays a page that signs in over IPC, with a fake platform as the browser and a real
 * `DeepLinkOrchestrator` delivering the links. Fake timers are installed before the client is
 * made, so the three-minute limit passes at once. The number of a sign-in yields its request id
 * and its state, `r1` and `s1` for 1, which is how cancellations and links are matched to it.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createTrustedIpc } from '../createTrustedIpc';
import { DeepLinkOrchestrator } from '../deepLinks';
import { defineSecretRequester } from './defineSecretRequester';

const canceled = { isCanceled: true };

function createClient() {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const deepLinkOrchestrator = new DeepLinkOrchestrator();
  const dispose = defineSecretRequester({
    ipc: createTrustedIpc(platform.messages, window, { warn: () => {} }),
    openExternal: platform.openExternal.bind(platform),
    deepLinkOrchestrator,
  });
  const sender = { page: window.page, isMainFrame: true };
  return {
    platform,
    dispose,
    /** A sign-in, numbered to tell its links from others. */
    signIn: (number: number, authorizeUrl = `https://provider/?state=s${number}&origin=https://server`) =>
      platform.messages.request(sender, 'request-secret', { requestId: `r${number}`, authorizeUrl }),
    cancel: (number: number) => platform.messages.receive(sender, 'cancel-request-secret', { requestId: `r${number}` }),
    // The origin equals that of the default address in `signIn`, so the state alone decides
    // whether a link belongs.
    answer: (query: string) => deepLinkOrchestrator.notifyAboutDeepLink(`auth?${query}&origin=https://server`),
  };
}

let client: ReturnType<typeof createClient>;
beforeEach(() => {
  vi.useFakeTimers();
  client = createClient();
});
afterEach(() => {
  // Has to be asked while the fake timers are still in place. It fails any test whose sign-in
  // ended but left its timeout running.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test('takes the code from the link that belongs to it', async () => {
  const result = client.signIn(1);
  // The first link is ignored for its state `s0`, the second settles the sign-in, and the third
  // comes too late to change the secret.
  client.answer('code=stale&state=s0');
  client.answer('code=right&state=s1');
  client.answer('code=late&state=s1');
  expect(await result).toEqual({
    isCanceled: false,
    value: { secret: 'right', state: 's1', origin: 'https://server' },
  });
  expect(client.platform.callsOf('openExternal')).toEqual([['https://provider/?state=s1&origin=https://server']]);
});

test.each([
  ['http://provider/?state=s&origin=o', 'Authorize URL must use HTTPS'],
  ['https://provider/', 'Authorize URL is missing origin'],
  ['https://provider/?state=&origin=o', 'Authorize URL is missing state'],
  ['provider', 'Invalid URL'],
])('refuses %s and gives up the sign-in before', async (authorizeUrl, message) => {
  // Still pending when the second is refused: the refusal must cancel it, and the one recorded
  // opening is its own.
  const first = client.signIn(1);
  await expect(client.signIn(2, authorizeUrl)).rejects.toThrow(message);
  expect(await first).toEqual(canceled);
  expect(client.platform.callsOf('openExternal')).toHaveLength(1);
});

test('fails without a code, without a browser and without an answer', async () => {
  const empty = client.signIn(1);
  // The state matches, so this link is not ignored as a stranger's but fails the sign-in.
  client.answer('code=&state=s1');
  await expect(empty).rejects.toThrow('Deeplink callback is missing code');

  // The expectation is attached before the clock moves, so the rejection finds a handler when it
  // comes.
  const late = expect(client.signIn(2)).rejects.toThrow('Deeplink session timed out');
  vi.advanceTimersByTime(180_000);
  await late;

  // Stays on the platform from here on, so this case has to be the last. The clock is not
  // advanced: the error itself ends the sign-in.
  client.platform.onOpenExternal = () => {
    throw new Error('no browser');
  };
  await expect(client.signIn(3)).rejects.toThrow('no browser');
});

test('only the newest sign-in can be given up', async () => {
  const first = client.signIn(1);
  const second = client.signIn(2);
  // By now `r1` is no longer the current request, so this must not touch the second one. The link
  // for `s1` is ignored likewise.
  client.cancel(1);
  client.answer('code=c&state=s1');
  client.answer('code=c&state=s2');
  expect([await first, await second]).toEqual([canceled, expect.objectContaining({ isCanceled: false })]);

  const third = client.signIn(3);
  client.cancel(3);
  expect(await third).toEqual(canceled);

  const last = client.signIn(4);
  client.dispose();
  expect(await last).toEqual(canceled);
});
