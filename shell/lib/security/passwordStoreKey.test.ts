import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, test } from 'vitest';

import { readPasswordStoreKey, type SecretBus } from './passwordStoreKey';

let folder: string;
let file: string;
const warnings: string[] = [];
const log = { warn: (text: string) => void warnings.push(text) };

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'key-'));
  file = join(folder, 'password-store.key');
  warnings.length = 0;
});
afterEach(() => rmSync(folder, { recursive: true }));

/** A secret service with room for one secret. */
function createService() {
  const service = { secret: undefined as unknown, isLocked: false, hidesLocked: false };
  const answers: Record<string, (...values: never[]) => unknown[]> = {
    OpenSession: () => ['', '/session'],
    SearchItems: () => {
      const found = service.secret === undefined ? [] : ['/item'];
      return service.isLocked ? [[], service.hidesLocked ? [] : found] : [found, []];
    },
    GetSecrets: () => [{ '/item': service.secret }],
    ReadAlias: () => ['/collection'],
    CreateItem: (_properties: never, secret: never) => {
      if (service.isLocked) return ['/', '/prompt'];
      service.secret = secret;
      return ['/item', '/'];
    },
  };
  const bus: SecretBus = {
    call: async (_object, member, _signature, ...values) => answers[member]?.(...(values as never[])) ?? [],
    variant: (_signature, value) => value,
    close: () => {},
  };
  return { service, connect: () => Promise.resolve(bus) };
}
const nobody = () => Promise.resolve(undefined);

test('without a secret service the key lies in a file for the user alone', async () => {
  const key = await readPasswordStoreKey({ folder, connect: nobody, log });
  expect(key).toMatch(/^[\da-f]{64}$/);
  expect([readFileSync(file, 'utf8'), statSync(file).mode & 0o777]).toEqual([key, 0o600]);
  expect(await readPasswordStoreKey({ folder, connect: createService().connect, log })).toBe(key);
});

test('a secret service keeps the key out of the files', async () => {
  const { service, connect } = createService();
  const key = await readPasswordStoreKey({ folder, connect, log });
  expect(readFileSync(file, 'utf8')).not.toContain(key);
  expect(await readPasswordStoreKey({ folder, connect, log })).toBe(key);

  service.isLocked = true;
  expect(await readPasswordStoreKey({ folder, connect, log })).toBeUndefined();
  expect(await readPasswordStoreKey({ folder, connect: nobody, log })).toBeUndefined();
  service.hidesLocked = true;
  expect(await readPasswordStoreKey({ folder, connect, log })).toBeUndefined();
  expect(warnings).toHaveLength(3);
  service.isLocked = false;
  expect(await readPasswordStoreKey({ folder, connect, log })).toBe(key);

  service.secret = undefined; // the user has removed it
  const next = await readPasswordStoreKey({ folder, connect, log });
  expect(next).not.toBe(key);
  expect(await readPasswordStoreKey({ folder, connect, log })).toBe(next);
});

test('a locked service is not asked to keep a new key', async () => {
  const { service, connect } = createService();
  service.isLocked = true;
  const key = await readPasswordStoreKey({ folder, connect, log });
  expect(readFileSync(file, 'utf8')).toBe(key);
});

test('a file that is not understood stays as it is', async () => {
  writeFileSync(file, 'half a key');
  expect(await readPasswordStoreKey({ folder, connect: nobody, log })).toBeUndefined();
  expect(readFileSync(file, 'utf8')).toBe('half a key');
  expect(warnings).toEqual([expect.stringContaining('something else')]);
});
