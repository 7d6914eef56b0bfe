/*
 * Fills a client's logs to almost 30 MB each, saves them through the button and compares the
 * archive with what was written, using the system's unzip.
 */
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { appendFileSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { expect, test } from 'vitest';

import { hasUnzip } from '../scripts/install.mjs';
import { chooseFromAccountMenu, signIn, startServer } from './src';

test.skipIf(!hasUnzip())(
  '"Download logs" saves an archive that unzip opens, also with two logs of almost 30 MB',
  async () => {
    const { client, page } = await signIn(await startServer(), 'anna');
    const { userData, downloads } = client;
    // A little below the size at which the shell begins a new file.
    const [current, old] = [randomBytes(14_500_000).toString('hex'), randomBytes(15_000_000).toString('hex')];
    // The running client already has lines in this log, so the text is appended and later searched
    // for; the old log is written whole and must match exactly.
    appendFileSync(join(userData, 'logs/main.log'), current);
    writeFileSync(join(userData, 'logs/main.old.log'), old);

    await chooseFromAccountMenu(page, 'Notifications');
    await page.getByRole('button', { name: 'Download logs' }).click();
    await page.getByRole('button', { name: 'Download logs', disabled: true }).waitFor();
    await expect.poll(() => readdirSync(downloads), { timeout: 90_000 }).toEqual(['logs.zip']);
    await page.getByRole('button', { name: 'Download logs', disabled: false }).waitFor();

    // The raised buffer matters: Node's default of 1 MiB would abort the reading of a log.
    const unzip = (option: string, ...names: string[]) =>
      execFileSync('unzip', [option, join(downloads, 'logs.zip'), ...names], { encoding: 'utf8', maxBuffer: 1e8 });
    expect(unzip('-Z1').trim().split('\n')).toEqual(['main.log', 'main.old.log', 'notifications.json']);
    expect(unzip('-p', 'main.log').includes(current)).toBe(true);
    expect(unzip('-p', 'main.old.log') === old).toBe(true);
    expect(JSON.parse(unzip('-p', 'notifications.json'))).toBeTypeOf('object');
  },
);
