/*
 * Runs an OAuth login whose parts lie in three places: the authorizer in the test, the waiting for
 * the secret in the client's page, and the login form, which the test posts in place of a browser.
 * The address that the client opens leads to the form, the form's redirect yields a link, and
 * starting the client again with that link lets the waiting promise settle.
 */
import { findAccount, startPracticeServer } from '@pelora/practice-server';
import type { ShellApi } from '@pelora/shell-bridge';
import { OAuthAuthorizer } from '@pelora/vcs-api';
import { Agent, getGlobalDispatcher, setGlobalDispatcher } from 'undici';
import { expect, onTestFinished, test } from 'vitest';

import { createOpener, readLog, startClient } from './src';

declare const shellApi: ShellApi;

/**
 * The dispatcher holds for the whole test process, so `fetch` and the authorizer accept the
 * certificate from here on. The former one is put back before the agent closes, so that no later
 * request meets a closed agent.
 */
function trust(certificate: string) {
  const before = getGlobalDispatcher();
  const trusting = new Agent({ connect: { ca: certificate } });
  setGlobalDispatcher(trusting);
  onTestFinished(async () => {
    setGlobalDispatcher(before);
    await trusting.close();
  });
}

test.skipIf(process.platform !== 'linux')(
  "a login in the user's browser comes back to the client by its link",
  async () => {
    const server = await startPracticeServer();
    onTestFinished(() => server.close());
    trust(server.certificate);
    const browser = createOpener();
    const client = await startClient(server, { environment: browser.environment });
    onTestFinished(() => client.stop());

    const authorizer = new OAuthAuthorizer();
    // Only the promise is kept here. Awaiting it now would block the test, since it settles
    // through the link that is sent further down.
    const signIn = authorizer.authorize(
      { serverUrl: server.host, clientId: 'pelora-desktop', redirectUri: 'pelora://auth' },
      {
        requestSecret: (parameters) => ({
          promise: client.page.evaluate((given) => shellApi.requestSecret(given).promise, parameters),
          abort: () => {},
        }),
      },
    );

    const { login: username, password } = findAccount('ben');
    const body = new URLSearchParams({ username, password });
    // The redirect leads to a `pelora:` address, which `fetch` can't follow, so it is read from
    // the header instead.
    const form = await fetch(await browser.opened(), { method: 'POST', body, redirect: 'manual' });
    const link = new URL(form.headers.get('location') ?? '');
    // This link differs from the real one in its state alone and is delivered first. The login
    // must pass over it and still complete with the second.
    const strangersLink = new URL(link);
    strangersLink.searchParams.set('state', 'of-another-login');
    expect([await client.startBeside(strangersLink.href), await client.startBeside(link.href)]).toEqual([0, 0]);

    const { accessToken } = await signIn.promise;
    const user = await authorizer.getUserInfo({ serverUrl: server.host, token: accessToken.token }).promise;
    expect(user.login).toBe('ben');
    expect(readLog(client)).not.toContain(link.searchParams.get('code'));
  },
);
