/*
 * Checks the object that `resolveShellApi` builds, over a hand-made port that records what passes
 * through it. Messages and requests land in `sent`, subscriptions in `listeners`, and `answers`
 * gives the reply to a request by its channel name. A test then reads these arrays, or calls a
 * recorded listener as the shell would.
 */
import { isCancelError } from '@pelora/async';
import { beforeEach, expect, test, vi } from 'vitest';

import { resolveShellApi } from './resolveShellApi';

const sent: unknown[][] = [];
const answers: Record<string, unknown> = {};
const listeners: [string, (...values: unknown[]) => void][] = [];

function createApi(startData?: unknown, system = 'Linux x86_64') {
  const port = {
    startData,
    send: (...message: unknown[]) => void sent.push(message),
    request(...message: unknown[]) {
      sent.push(message);
      return Promise.resolve(answers[String(message[0])]);
    },
    on(channel: string, listener: (...values: unknown[]) => void) {
      // Kept as one object, so that removal finds it by identity even when the same listener is
      // subscribed twice.
      const entry: (typeof listeners)[number] = [channel, listener];
      listeners.push(entry);
      return () => void listeners.splice(listeners.indexOf(entry), 1);
    },
  };
  return resolveShellApi(port, system);
}

// The arrays are shared by the tests and would otherwise carry messages over. `answers` keeps what
// a test has put there.
beforeEach(() => {
  sent.length = 0;
  listeners.length = 0;
});

test('works without start data', () => {
  const api = createApi();
  expect([api.getAppVersion(), api.isWindows7, api.isWindows]).toEqual([undefined, false, false]);
});

test('readiness names the main window unless told otherwise', () => {
  createApi().sendReadyToInteract();
  expect(sent).toEqual([['ready-to-interact', 'mainWindow']]);
});

test('a request that is given up cancels itself and no other', async () => {
  const api = createApi();
  answers['request-server-ssl-certificate-check'] = { isCanceled: true };
  const first = api.requestServerSslCertificateCheck({ requestUrl: 'https://a/' });
  const second = api.requestServerSslCertificateCheck({ requestUrl: 'https://b/' });
  first.abort();
  await expect(first.promise).rejects.toSatisfy(isCancelError);
  await expect(second.promise).rejects.toSatisfy(isCancelError);
  // Both requests go out as soon as they are made, before `abort`, which is why the cancel message
  // comes third.
  const [asked, other, canceled] = sent as [string, { requestId: string }][];
  expect(canceled).toEqual(['cancel-request-server-ssl-certificate-check', { requestId: asked?.[1].requestId }]);
  expect(other?.[1].requestId).not.toBe(asked?.[1].requestId);
});

test('a subscription ends alone', () => {
  const api = createApi();
  const [stays, leaves] = [vi.fn(), vi.fn()];
  api.onChangeLocale(stays);
  api.onChangeLocale(leaves)();
  for (const [channel, listener] of listeners) if (channel === 'locale-changed') listener('ru');
  expect([stays.mock.calls, leaves.mock.calls]).toEqual([[['ru']], []]);
});

test('the shell learns whether the page will answer a close', () => {
  const api = createApi();
  const ends = [1, 2].map(() => api.onClosingWindow(() => undefined));
  for (const end of ends) end();
  // Two subscriptions and two ends leave 1, 2, 1 and 0 listeners, hence three times true and then
  // false.
  expect(sent).toEqual([true, true, true, false].map((isAnswering) => ['page-answers-closing', isAnswering]));
});
