import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { IN_WORKSPACE, startTestPage } from '../../testing';
import { ShouldUpdateInfo } from './ShouldUpdateInfo';

test('the banner follows the server, also when the check of the last one had not ended', async () => {
  const { root, server, show } = await startTestPage({ stored: IN_WORKSPACE });
  const serverUrl = observable.box(server.host);
  const banner = page.getByText('Client update required');
  await server.command('fail', { path: '/api/v1/address', wait: true });
  show(<ShouldUpdateInfo serverApi={root.serverApiInstance} getServerUrl={() => serverUrl.get()} />);
  await server.command('caught');

  // Under this name the practice server announces unified authorization.
  runInAction(() => serverUrl.set(`localhost:${server.port}`));
  await server.command('lift');
  await expect.element(banner).toBeVisible();
  await expect.element(page.getByRole('link')).not.toBeInTheDocument();

  runInAction(() => serverUrl.set(server.host));
  await expect.element(banner).not.toBeInTheDocument();
});
