import { startPracticeServer } from '@pelora/practice-server';
import { expect, onTestFinished, test } from 'vitest';

import { startClient } from './src';

test('a client that is started with an account can be reached, with nothing pressed', async () => {
  const server = await startPracticeServer();
  let closed: Promise<void> | undefined;
  const closeServer = () => (closed ??= server.close());
  onTestFinished(closeServer);
  const client = await startClient(server, { signedInAs: 'anna' });
  onTestFinished(() => client.stop());

  await client.page.locator('.user-avatar .status--status-active').first().waitFor();
  await closeServer();
  await client.page.locator('.user-avatar .status--status-inactive').first().waitFor();
  await expect(client.quit()).resolves.toBeUndefined();
});
