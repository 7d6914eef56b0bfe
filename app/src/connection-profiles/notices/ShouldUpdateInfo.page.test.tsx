/*
 * Renders the banner in a browser, twice inside the whole test page with a practice server and
 * once alone with a hand-made serverApi. The server tests hold or fail single paths by command, so
 * that a check can be caught halfway. The last test drives the waits between checks with faked
 * timers.
 */
import { mount } from '@pelora/clients-ui/testing';
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { IN_WORKSPACE, practiceProfile, startQuietPage, startTestPage, storeProfiles } from '../../testing';
import { ShouldUpdateInfo } from './ShouldUpdateInfo';

test('the banner follows the server, also when the check of the last one had not ended', async () => {
  const { root, server, show } = await startTestPage({ stored: IN_WORKSPACE });
  const serverUrl = observable.box(server.host);
  const banner = page.getByText('Client update required');
  // Holds the address request open, so that the check of the first host is still running when the
  // address changes.
  await server.command('fail', { path: '/api/v1/address', wait: true });
  show(<ShouldUpdateInfo serverApi={root.serverApiInstance} getServerUrl={() => serverUrl.get()} />);
  // Waits until the held request has arrived; without this the address could change before the
  // first check had begun.
  await server.command('caught');

  // Under this name the practice server announces unified authorization.
  runInAction(() => serverUrl.set(`localhost:${server.port}`));
  await server.command('lift');
  await expect.element(banner).toBeVisible();
  await expect.element(page.getByRole('link')).not.toBeInTheDocument();

  // Back to the first host: what was found out about localhost must not keep the banner up.
  runInAction(() => serverUrl.set(server.host));
  await expect.element(banner).not.toBeInTheDocument();
});

test('whoever is signed out by a server that wants a newer client reads so', async () => {
  const { root, server } = await startQuietPage({
    stored: ({ host, port }) => ({
      ...IN_WORKSPACE,
      ...storeProfiles('Ben', practiceProfile({ host }), practiceProfile({ host: `localhost:${port}` }, 'ben')),
    }),
  });
  await server.command('fail', { path: '/api/v1/auth/jwt', status: 404 });
  // The current profile was the guest on the plain host; this one has an account on localhost,
  // where unified authorization is announced.
  root.connectionSettingsStore.setCurrentConnectionProfile({ uuid: 'ben' });
  await expect.element(page.getByText('Client update required')).toBeVisible();
  await expect.element(page.getByText('The server is not responding')).toBeVisible();
});

test('a server is asked again until it wants a newer client, also while it is away for its update', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // The first answer asks for no newer client, the second is a failure, and from the third on the
  // fallback below says true.
  const answers = [Promise.resolve({ isUnifiedAuth: false }), Promise.reject(new Error('away'))];
  const requestServerIp = vi.fn(() => ({
    promise: answers.shift() ?? Promise.resolve({ isUnifiedAuth: true }),
    abort() {},
  }));
  mount(<ShouldUpdateInfo serverApi={{ requestServerIp }} getServerUrl={() => 'conf.example.org'} />);
  // After request 1 (false) and request 2 (failed) one timer must be waiting, and firing it starts
  // the next request. The second pass thus sets off request 3, which brings the banner.
  for (const count of [1, 2]) {
    await expect.poll(() => [requestServerIp.mock.calls.length, vi.getTimerCount()]).toEqual([count, 1]);
    vi.advanceTimersToNextTimer();
  }
  await expect.element(page.getByRole('status')).toBeVisible();
  // Once the banner is up nothing is scheduled any more.
  expect(vi.getTimerCount()).toBe(0);
});
