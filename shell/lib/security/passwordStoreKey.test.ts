/*
 * Runs readPasswordStoreKey against real files in a temporary folder and a scripted bus that
 * stands for the desktop's secret service. Calling it again with the same folder plays a later
 * start of the client: the file and the secret held by the fake service are what carries over from
 * one call to the next. Between calls a test changes the fields of the service, so that it is
 * locked, withholds its secret or waits for a user who is away. Warnings gather in one shared
 * list, emptied before each test.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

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

/** A secret service with room for one secret, and the user in front of its dialog. */
function createService() {
  // With isLocked the item moves to the second list of a search, and with hidesLocked it is in
  // neither. keepsSecret is another case: the search still finds the item, but GetSecrets returns
  // nothing for it.
  const service = {
    secret: undefined as unknown,
    isLocked: false,
    hidesLocked: false,
    keepsSecret: false,
    user: 'unlocks' as 'unlocks' | 'refuses' | 'is away',
    onDialog: vi.fn(),
  };
  // Does nothing until listen puts the real listener here. Prompt calls it before its own call
  // returns, so code that asked first and listened afterwards would miss the answer and wait until
  // its time ran out.
  let complete: (isDismissed: boolean) => void = () => {};
  // Each answer is the list of values that the bus method returns, in order. A member that is not
  // in the table gives an empty list.
  const answers: Record<string, (...values: never[]) => unknown[]> = {
    OpenSession: () => ['', '/session'],
    SearchItems: () => {
      const found = service.secret === undefined ? [] : ['/item'];
      return service.isLocked ? [[], service.hidesLocked ? [] : found] : [found, []];
    },
    GetSecrets: () => [service.keepsSecret ? {} : { '/item': service.secret }],
    ReadAlias: () => ['/collection'],
    // The path "/" means that no dialog is needed; another path names the prompt that has to be
    // shown.
    Unlock: (paths: never) => (service.isLocked ? [[], '/prompt'] : [paths, '/']),
    Prompt: () => {
      service.onDialog();
      if (service.user === 'unlocks') service.isLocked = false;
      // The argument says whether the dialog was dismissed, so a refusal completes with true. A
      // user who is away completes nothing.
      if (service.user !== 'is away') complete(service.user === 'refuses');
      return [];
    },
    CreateItem: (_properties: never, secret: never) => {
      // The "/" in place of an item's path says that nothing was stored yet.
      if (service.isLocked) return ['/', '/prompt'];
      service.secret = secret;
      return ['/item', '/'];
    },
  };
  const bus: SecretBus = {
    call: async (_object, member, _signature, ...values) => answers[member]?.(...(values as never[])) ?? [],
    listen: async (_object, _member, listener) => {
      complete = listener;
    },
    variant: (_signature, value) => value,
    close: () => {},
  };
  return { service, connect: () => Promise.resolve(bus) };
}
const nobody = () => Promise.resolve(undefined);

test('without a secret service the key lies in a file for the user alone', async () => {
  const key = await readPasswordStoreKey({ folder, connect: nobody, log });
  expect(key).toMatch(/^[\da-f]{64}$/);
  // The mask drops the bits for the file's type, which mode also carries, and leaves the
  // permissions.
  expect([readFileSync(file, 'utf8'), statSync(file).mode & 0o777]).toEqual([key, 0o600]);
  // A key in the file is returned before any bus is connected, so a service that turns up later
  // changes nothing.
  expect(await readPasswordStoreKey({ folder, connect: createService().connect, log })).toBe(key);
});

test('a secret service keeps the key out of the files, and a new one is made only when it has gone', async () => {
  const { service, connect } = createService();
  const key = await readPasswordStoreKey({ folder, connect, log });
  expect(readFileSync(file, 'utf8')).not.toContain(key);
  expect(await readPasswordStoreKey({ folder, connect, log })).toBe(key);

  // The file says that the service has the key, so neither a lack of a bus nor a withheld secret
  // may lead to a new one. Each of the two failures adds one warning.
  expect(await readPasswordStoreKey({ folder, connect: nobody, log })).toBeUndefined();
  service.keepsSecret = true;
  expect(await readPasswordStoreKey({ folder, connect, log })).toBeUndefined();
  expect(warnings).toHaveLength(2);
  service.keepsSecret = false;
  expect(await readPasswordStoreKey({ folder, connect, log })).toBe(key);

  service.secret = undefined; // the user has removed it
  const next = await readPasswordStoreKey({ folder, connect, log });
  expect(next).not.toBe(key);
  expect(await readPasswordStoreKey({ folder, connect, log })).toBe(next);
});

test('the practice client, whose folder is another one, leaves the key of the real one as it is', async () => {
  const { connect } = createService();
  const key = await readPasswordStoreKey({ folder, connect, log });
  // The new folder has no file, so this takes the path of a first start. The search goes by
  // attributes that don't include the folder, finds the item and reuses its key.
  await readPasswordStoreKey({ folder: join(folder, 'practice'), connect, log });
  expect(await readPasswordStoreKey({ folder, connect, log })).toBe(key);
});

test.each([false, true])('the user unlocks a service that hides its secrets meanwhile: %s', async (hidesLocked) => {
  const { service, connect } = createService();
  const key = await readPasswordStoreKey({ folder, connect, log });
  // When the locked item is listed, the item itself is unlocked; when it is hidden, both lists are
  // empty and the default collection is unlocked instead.
  Object.assign(service, { isLocked: true, hidesLocked, user: 'refuses' });
  expect(await readPasswordStoreKey({ folder, connect, log })).toBeUndefined();
  service.user = 'unlocks';
  expect(await readPasswordStoreKey({ folder, connect, log })).toBe(key);
  expect(service.onDialog).toHaveBeenCalledTimes(2);
});

test('nobody waits for more than 30 s for a service to be unlocked', async () => {
  const { service, connect } = createService();
  await readPasswordStoreKey({ folder, connect, log });
  Object.assign(service, { isLocked: true, user: 'is away' });
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const asked = new Promise<void>((resolve) => void service.onDialog.mockImplementation(resolve));
  const reading = readPasswordStoreKey({ folder, connect, log });
  // The time limit is set before the service is asked, so once the dialog shows, its timer exists.
  // Advancing the clock sooner could miss the timer and leave the read pending.
  await asked;
  vi.advanceTimersByTime(30_000);
  expect(await reading).toBeUndefined();
});

test('a locked service is not asked to keep a new key', async () => {
  const { service, connect } = createService();
  // Nothing is stored yet, so the search comes back empty and the code goes on to CreateItem. Its
  // "/" counts as a failure, and the key goes into the file without a dialog.
  service.isLocked = true;
  const key = await readPasswordStoreKey({ folder, connect, log });
  expect(readFileSync(file, 'utf8')).toBe(key);
  expect(service.onDialog).not.toHaveBeenCalled();
});

test('a file that is not understood stays as it is', async () => {
  writeFileSync(file, 'half a key');
  expect(await readPasswordStoreKey({ folder, connect: nobody, log })).toBeUndefined();
  expect(readFileSync(file, 'utf8')).toBe('half a key');
  expect(warnings).toEqual([expect.stringContaining('something else')]);
});
