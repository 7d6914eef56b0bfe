/*
 * Drives the API client against a running practice server, to show that a page from another origin
 * gets through sign-in, plain requests and response headers. The token from the first sign-in is
 * put where the client looks it up, and the later requests rely on it.
 */
import { ServerApi } from '@pelora/vcs-api';
import { expect, inject, test } from 'vitest';

test('a page of another origin may sign in, send its headers and read the counters', async () => {
  const serverUrl = inject('practiceServer');
  const tokens: { active?: string } = {};
  const api = new ServerApi({ tokenCollection: { getActiveAccessToken: () => tokens.active } });

  const login = { serverUrl, clientId: 'desktop', redirectUri: 'pelora://auth', login: 'anna', password: 'practice' };
  tokens.active = (await api.explicit.authorizeByLoginPassword(login).promise).accessToken.token;
  const name = await api.checkAuth({ CHECK_AUTH_API_URL: '/auth/ws' })({
    serverUrl,
    name: 'anna',
    password: 'practice',
  }).promise;
  expect(name).toMatchObject({ name: '1001' });
  expect((await api.requestServerIp({ serverUrl }).promise).serverTime?.date).toBeDefined();

  const on = { serverUrl, conference: '3001' };
  expect((await api.participantsAPI.requestParticipants(on).promise).total).toBeGreaterThan(0);
  const { headers } = await api.chatAPI.requestMessages(on).promise;
  // A browser hides response headers from a page of another origin unless the server exposes them
  // by name, and get then gives null.
  for (const counter of ['Total', 'Last-ID', 'Ban', 'Online'])
    expect(headers.get(`X-Pelora-${counter}`)).not.toBeNull();

  const apiKey = await api.requestApiKey({ serverUrl, title: 'Test' });
  // The list is empty, so the request names no account to remove.
  await api.requestRemoveAccounts({ serverUrl, apiKey, data: { numbers: [] } });
  expect(await api.requestBaseInfo({ ...on, baseString: 'x' })).toBeDefined();
});
