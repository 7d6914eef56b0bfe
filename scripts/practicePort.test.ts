/*
 * Checks the choice of a port with real servers on the loopback address: a port is taken while one
 * listens there, and free once it has closed.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, onTestFinished, test, vi } from 'vitest';

import { choosePort, choosePortBeside, notePort } from './practicePort.mjs';

async function takePort() {
  // Port 0 lets the system pick a free one. `free` waits for the close, so that the port can be
  // tried again right after it.
  const server = createServer();
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  return { port, free: () => once(server.close(), 'close') };
}

test('the last run’s port is taken again, unless somebody else has it', async () => {
  const home = mkdtempSync(join(tmpdir(), 'port-'));
  vi.stubEnv('XDG_CONFIG_HOME', home);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(home, { recursive: true });
  });
  // Nothing is noted in the new folder yet, so reading the note fails and 0 comes back.
  expect(await choosePort()).toBe(0);

  const { port, free } = await takePort();
  notePort(`127.0.0.1:${port}`);
  expect(await choosePort()).toBe(0);
  await free();
  expect(await choosePort()).toBe(port);
});

test('beside the web page, each run has the next port, where there is one and nobody else has it', async () => {
  const { port, free } = await takePort();
  expect(await choosePortBeside(port - 1)).toBe(0);
  await free();
  expect(await choosePortBeside(port - 1)).toBe(port);
  // Port 65,536 would be out of range, and 0 names no fixed port that could have a next one.
  expect([await choosePortBeside(65_535), await choosePortBeside(0)]).toEqual([0, 0]);
});
