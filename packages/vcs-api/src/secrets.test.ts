/*
 * Drives `ServerApi` and the token refresh against a stubbed `fetch`, then searches what was
 * recorded for known secrets. Log callbacks, `console.info` and the shell's file log give the text
 * to search; the list from `stubServer` shows which headers went to which address. The shared
 * `api` answers "my-token" for whatever server is asked, so the picture tests depend on how the
 * address is judged, not on the token lookup.
 */
import { createDebugLogger, disableDebugChannels } from '@pelora/features';
import { afterEach, expect, test, vi } from 'vitest';

import { ServerApi } from './index';
import { requestOAuthRefreshToken } from './oauth/requests';
import { stubServer } from './testServer';

/** Passwords, tokens and keys reach the server that they are for, and no log. */

afterEach(() => {
  // Globals and spies are undone by separate calls: this one gives back `fetch` and `shellApi`,
  // the next the real `console.info`.
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  disableDebugChannels();
});

const serverUrl = 'conf.example';
const api = new ServerApi({ tokenCollection: { getActiveAccessToken: () => 'my-token' } });

test('log lines about accounts hide passwords and the key', async () => {
  stubServer({ 'POST /api/v1/accounts': { status: 422, json: { message: 'taken' } } });
  const lines: string[] = [];
  // The quote in the password matters: JSON writes it as `p\"q`, and masking that stopped at the
  // first quote would leave `q"` behind.
  const data = { number: '7', password: 'p"q', name: 'Seven' };
  const log = (line: string) => lines.push(line);
  await expect(api.requestAddAccount({ serverUrl, apiKey: 'my-key', data, log })).rejects.toBeDefined();
  expect(lines[0]).toBe('AddAccount 7 (send): {"number":"7","password":"***","name":"Seven"}');
  expect(lines[1]).toMatch(/^AddAccount 7 \(error\): .*"x-api-key":"\*\*\*".*"body":"\*\*\*"/);
  // Any number of backslashes may stand before the quote, since JSON nested in JSON escapes it
  // again. The last alternative finds a tail that was left over.
  expect(lines.join()).not.toMatch(/my-key|p\\*"q|q\\*"/);
});

test('the debug output of failed features hides the token', async () => {
  stubServer({ 'GET /api/v2/conferences/1/features': { status: 500 } });
  const written = vi.spyOn(console, 'info').mockImplementation(() => {});
  api.enableDebug();
  // The failure doesn't reject: all eight features come back as false, so the debug output is
  // where it shows.
  expect(Object.values(await api.requestConferenceFeatures({ serverUrl, conference: '1' }))).toEqual(
    Array.from({ length: 8 }, () => false),
  );
  const text = written.mock.calls.flat().join(' ');
  // Finding the expected line first keeps the next check from passing on empty output.
  expect(text).toContain('requestConferenceFeatures for conf.example 1 (error): ');
  expect(text).not.toContain('my-token');
});

test('a failed token refresh can be logged', async () => {
  stubServer({ 'POST /token': { status: 400, json: { error: 'invalid_grant' } } });
  const sendLogToFile = vi.fn();
  vi.stubGlobal('shellApi', { sendLogToFile });
  const tokenEndpoint = 'https://conf.example/token';
  // The handler from `resolveDebugByMessage` takes the rejection, so the await goes on and the
  // file log can be read.
  await requestOAuthRefreshToken({ tokenEndpoint, refreshToken: 'my-token', clientId: 'desktop' }).promise.catch(
    createDebugLogger('auth').resolveDebugByMessage('refresh failed'),
  );
  const text = JSON.stringify(sendLogToFile.mock.calls);
  expect(text).toContain('invalid_grant');
  expect(text).not.toContain('my-token');
});

const hls = { src: 'https://conf.example/1.m3u8' };

test("a picture that can't be reached leaves its stream without one", async () => {
  stubServer({
    'GET /api/v1/streams': {
      json: { data: { streams: [{ number: '1', hls, preview: 'https://conf.example/a.png' }] } },
    },
    'GET /a.png': new TypeError('Failed to fetch'),
  });
  expect(await api.requestStreamsWithPreview({ serverUrl })).toMatchObject([{ number: '1', preview: '' }]);
});

test.each([
  ['https://conf.example/a.png', 'Bearer my-token'],
  ['https://conf.example:8443/a.png', 'Bearer my-token'],
  ['http://conf.example/a.png', undefined],
  ['https://conf.example.evil.example/a.png', undefined],
  ['https://conf.example@evil.example/a.png', undefined],
])('a picture at %s is fetched with the token: %s', async (preview, authorization) => {
  const sent = stubServer({
    'GET /api/v1/streams': {
      json: {
        data: {
          streams: [
            { hls, preview, time: 1 },
            { hls, time: 2 },
          ],
        },
      },
    },
  });
  const streams = await api.requestStreamsWithPreview({ serverUrl });
  // The pictures have no reply in the stub and get its 404, yet both streams stay in the list,
  // with their times multiplied by 1000.
  expect(streams.map(({ time, preview: picture }) => [time, picture])).toEqual([
    [1000, ''],
    [2000, ''],
  ]);
  expect(sent.slice(1).map(({ url, headers }) => [url, headers.Authorization])).toEqual([[preview, authorization]]);
});
