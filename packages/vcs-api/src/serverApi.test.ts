/*
 * Checks how `ServerApi` fills tokens into calls, reports refused ones, keeps its single instance
 * and names requests without sending them. Apart from the first test, each one constructs an
 * instance of its own, so the static one isn't shared between them. Only the token lookup goes
 * through the stubbed `fetch`; the injection tests wrap small local functions, whose results show
 * what the wrapper passed on.
 */
import { createUnauthorizedError } from '@pelora/fetch-json';
import { afterEach, expect, test, vi } from 'vitest';

import { ServerApi } from './index';
import { stubServer } from './testServer';

afterEach(() => vi.unstubAllGlobals());

const serverUrl = 'conf.example';

test('there is one instance, with the tokens that it was created with', () => {
  // Has to come before `createInstance`: the static instance is never reset, so this would no
  // longer throw afterwards.
  expect(() => ServerApi.getInstance()).toThrow('ServerApi is not initialized');
  const first = ServerApi.createInstance({ tokenCollection: { getActiveAccessToken: () => 'first' } });
  const second = ServerApi.createInstance({ tokenCollection: { getActiveAccessToken: () => 'second' } });
  expect([second, ServerApi.getInstance()]).toEqual([first, first]);
});

test("each call carries its server's token of that moment, unless it names one", async () => {
  // Changed between the calls below, which shows that the token is looked up per call and not
  // kept. A server without an entry gets no header.
  const tokens: Record<string, string> = { [serverUrl]: 'old' };
  const api = new ServerApi({ tokenCollection: { getActiveAccessToken: (server) => tokens[server] } });
  const sent = stubServer({ 'GET /api/v1/profile': { json: { data: { profile: {} } } } });
  await api.requestUserProfile({ serverUrl });
  tokens[serverUrl] = 'new';
  await api.requestUserProfile({ serverUrl });
  await api.requestUserProfile({ serverUrl, token: 'own' });
  await api.requestUserProfile({ serverUrl, token: '' });
  await api.requestUserProfile({ serverUrl: 'other.example' });
  expect(sent.map(({ headers }) => headers.Authorization)).toEqual([
    'Bearer old',
    'Bearer new',
    'Bearer own',
    undefined,
    undefined,
  ]);
});

test('a token that the server refuses is reported, whichever kind of request carried it', async () => {
  const refused: string[] = [];
  const api = new ServerApi({
    tokenCollection: { getActiveAccessToken: () => 'forgotten', handleRefusedToken: (token) => refused.push(token) },
  });
  // Rejects with the very error that it is handed, so the checks below can compare identity.
  const send = async ({ failure }: { serverUrl: string; token?: string; failure: unknown }) => {
    throw failure;
  };
  const promised = api.injectToken(send);
  // The second form of answer, a record with a `promise`, takes a separate branch in the injector
  // from the bare promise above.
  const abortable = api.injectToken((call: Parameters<typeof send>[0]) => ({ promise: send(call), abort() {} }));
  const failure = createUnauthorizedError();
  // Reporting must not swallow or replace the failure: the caller gets the same object.
  await expect(promised({ serverUrl, failure })).rejects.toBe(failure);
  await expect(abortable({ serverUrl, failure }).promise).rejects.toBe(failure);
  expect(refused).toEqual(['forgotten', 'forgotten']);
  // A token that the caller named is not reported when refused, since the injector then hands the
  // call through unwrapped.
  await expect(promised({ serverUrl, failure, token: 'own' })).rejects.toBe(failure);
  // Here the token was filled in, but the error is no 401, so the count stays at two.
  await expect(promised({ serverUrl, failure: new Error('Lost') })).rejects.toThrow('Lost');
  expect(refused).toHaveLength(2);
});

test('a first value that is no record goes through as it is', () => {
  const api = new ServerApi({ tokenCollection: { getActiveAccessToken: () => 'token' } });
  // Returns its arguments, which makes visible what the injector changed: only a record with a
  // `serverUrl` gains a token, and later arguments keep their places.
  const echo = api.injectToken((...values: unknown[]) => values);
  expect([echo(['a'], 1), echo(5), echo({ serverUrl }, 2)]).toEqual([
    [['a'], 1],
    [5],
    [{ serverUrl, token: 'token' }, 2],
  ]);
});

test('builders name the request of their operation', () => {
  const api = new ServerApi({ tokenCollection: { getActiveAccessToken: () => undefined } });
  const { participantsAPI, chatAPI } = api;
  // One record serves builders with different paths, as values that a path doesn't name are
  // ignored: `account` shows up in the participations address but not in the spectators one.
  const of = { serverUrl, conference: '1', account: '2' };
  expect([
    api.getParametersRequestServerIp({ serverUrl }),
    api.getParametersRequestAvailableConnections({ serverUrl }),
    chatAPI.getParametersRequestMessages({ serverUrl, conference: '1' }),
    participantsAPI.getRequestParametersRejectWordRequest(of),
    participantsAPI.getParametersRequestUpdateSpectatorsList(of),
  ]).toEqual([
    { method: 'GET', url: 'https://conf.example/api/v1/address' },
    { method: 'GET', url: 'https://conf.example/api/v2/participation/availableConnections' },
    { method: 'GET', url: 'https://conf.example/api/v1/messages/1?last=' },
    { method: 'DELETE', url: 'https://conf.example/api/v2/conferences/1/participations/2' },
    { method: 'PATCH', url: 'https://conf.example/api/v2/spectators/1' },
  ]);
});
