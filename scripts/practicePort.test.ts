import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, onTestFinished, test, vi } from 'vitest';

import { choosePort, notePort } from './practicePort.mjs';

test('the last run’s port is taken again, unless somebody else has it', async () => {
  const home = mkdtempSync(join(tmpdir(), 'port-'));
  vi.stubEnv('XDG_CONFIG_HOME', home);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(home, { recursive: true });
  });
  expect(await choosePort()).toBe(0);

  const other = createServer();
  await once(other.listen(0, '127.0.0.1'), 'listening');
  const { port } = other.address() as AddressInfo;
  notePort(`127.0.0.1:${port}`);
  expect(await choosePort()).toBe(0);
  await once(other.close(), 'close');
  expect(await choosePort()).toBe(port);
});
