/*
 * Tries the storage against the browser's own local storage, IndexedDB, channels and locks.
 * Several sets of ports or owners within one page play the part of several pages. Whatever the two
 * helpers open is noted in `opened` and disposed of after the test, before the database is
 * deleted, so that no record reaches the next test.
 */
import { deleteDB, openDB } from 'idb';
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { DEFAULT_LEGACY_FENCE, type LegacyFence } from './legacyFence';
import { LegacyCompatibleStorageOwner } from './LegacyCompatibleStorageOwner';
import { createLegacyStoragePlatform, type LegacyStoragePorts } from './legacyStoragePlatform';
import { createStorageLocks } from './storageLocks';

const DATABASE = 'pelora:application-sdk:legacy-control';
const opened: { dispose(): unknown }[] = [];

beforeEach(() => localStorage.clear());
afterEach(async () => {
  // `splice` empties the list while handing it over. The connections go first, since an open one
  // holds up the deletion below.
  await Promise.all(opened.splice(0).map((ports) => ports.dispose()));
  await deleteDB(DATABASE);
});

function openPorts(): LegacyStoragePorts {
  const ports = createLegacyStoragePlatform();
  opened.push(ports);
  return ports;
}

async function startOwner() {
  const owner = new LegacyCompatibleStorageOwner('desktop', () => true);
  opened.push({ dispose: () => owner.close() });
  await owner.start();
  return owner;
}

const codeOf = (code: string) => expect.objectContaining({ code }) as unknown;
const createPending = (id: string) =>
  ({ id, resource: 'preferences', namespace: 'web', phase: 'quiescing' }) satisfies LegacyFence['pending'];

test('settings outlive the page', async () => {
  const first = await startOwner();
  const settings = observable({ volumeAudio: 10 });
  first.facade.bindSnapshot('appSettings', () => ({ ...settings }));
  runInAction(() => (settings.volumeAudio = 20));
  window.dispatchEvent(new Event('pagehide'));
  const second = await startOwner();
  expect(second.facade.read('appSettings')).toEqual({ volumeAudio: 20 });
  expect(localStorage.getItem('14:appSettingsStore')).toBe('{"volumeAudio":20}');
  // The quotes belong to the stored text: the number 14 becomes the text 14, which is then written
  // as JSON. Reading parses it to a text of digits and turns that into a number again.
  expect(localStorage.getItem('cacheVersion')).toBe('"14"');
});

test('a writer of another page makes room for a move', async () => {
  const owner = await startOwner();
  const { fence, channel, locks } = openPorts();
  // `undefined` as the expected record means that none may be stored yet.
  await fence.compareAndSet(undefined, { ...DEFAULT_LEGACY_FENCE, pending: createPending('move') });
  channel.publish();
  // An exclusive lock is granted only when nobody else holds the name in either mode, so getting
  // past this line shows that the owner has let go of it.
  const lock = await locks.acquire('pelora:application-sdk:legacy:writers', 'exclusive').promise;
  // A failed transition stays in the record but no longer counts as active, so writers need not
  // make room for it.
  await fence.fail('move');
  lock?.release();
  channel.publish();
  // The writer comes back when it has read the fence.
  const write = () => {
    owner.facade.write('appSettings', { volumeAudio: 1 });
    return owner.facade.read('appSettings');
  };
  // The notice is only the start of an asynchronous read of the fence, so the write is repeated
  // until it shows.
  await expect.poll(write).toEqual({ volumeAudio: 1 });
});

test('of two pages that change the fence at once, one is refused', async () => {
  const [one, other] = [openPorts().fence, openPorts().fence];
  // Both expect an empty store. IndexedDB runs writing transactions on one store in turn, so the
  // later one finds the record of the earlier and is refused.
  const outcomes = await Promise.allSettled([
    one.compareAndSet(undefined, { ...DEFAULT_LEGACY_FENCE, pending: createPending('one') }),
    other.compareAndSet(undefined, { ...DEFAULT_LEGACY_FENCE, pending: createPending('other') }),
  ]);
  // Sorted, because the test doesn't care which of the two wins.
  expect(outcomes.map(({ status }) => status).toSorted()).toEqual(['fulfilled', 'rejected']);
  expect(outcomes).toContainEqual({ status: 'rejected', reason: codeOf('LEGACY_FENCE_CAS_CONFLICT') });

  const stored = (await one.read()) as LegacyFence;
  await other.fail('somebody else');
  expect(await one.read()).toEqual(stored);
  await other.fail(stored.pending?.id ?? '');
  expect(await one.read()).toEqual({ ...stored, pending: { ...stored.pending, failed: true } });
});

test('a database of another shape stays as it is', async () => {
  // Has the version that the fence asks for, so opening it there runs no upgrade, and only the
  // check of its stores can tell the difference.
  const foreign = await openDB(DATABASE, 1, { upgrade: (database) => void database.createObjectStore('other') });
  foreign.close();
  await expect(openPorts().fence.read()).rejects.toEqual(codeOf('LEGACY_FENCE_UNSUPPORTED_DATABASE'));
  const reopened = await openDB(DATABASE);
  expect([...reopened.objectStoreNames]).toEqual(['other']);
  reopened.close();
});

test('a fence whose database is deleted is closed', async () => {
  const { fence } = openPorts();
  expect(await fence.read()).toBeUndefined();
  // The deletion asks open connections to give way. The fence answers by closing itself for good,
  // so the next read is refused instead of creating the database anew.
  await deleteDB(DATABASE);
  await expect(fence.read()).rejects.toEqual(codeOf('LEGACY_FENCE_CLOSED'));
});

test('a fence whose connection the browser has cut makes another', async () => {
  const opening = vi.spyOn(IDBFactory.prototype, 'open');
  onTestFinished(() => opening.mockRestore());
  const { fence } = openPorts();
  await fence.read();
  // The spied call returned the open request, whose `result` is the native connection beneath the
  // wrapper.
  const connection = opening.mock.results[0]?.value.result as IDBDatabase;
  connection.close();
  // Closing a connection by script fires no `close` event, so it is sent by hand. It makes the
  // fence forget the connection, and the next use opens the second one counted below.
  connection.dispatchEvent(new Event('close'));
  await fence.compareAndSet(undefined, DEFAULT_LEGACY_FENCE);
  expect([await fence.read(), opening.mock.calls.length]).toEqual([DEFAULT_LEGACY_FENCE, 2]);
});

test('closing a fence answers who still waits', async () => {
  const { fence } = openPorts();
  // Not awaited, so that `close` comes while the database is still being opened.
  const reading = fence.read();
  fence.close();
  await expect(reading).rejects.toEqual(codeOf('LEGACY_FENCE_CLOSED'));
});

test('a notice reaches the own page once, and the others', async () => {
  // A channel object doesn't hear itself but does hear others of the same name, even within one
  // page.
  const [own, other] = [openPorts().channel, openPorts().channel];
  const heard = vi.fn();
  const heardElsewhere = new Promise<void>((resolve) => void other.subscribe(resolve));
  own.subscribe(heard);
  own.publish();
  await heardElsewhere;
  expect(heard).toHaveBeenCalledTimes(1);
  own.dispose();
  expect(() => own.publish()).toThrow('LEGACY_CHANNEL_CLOSED');
});

test('locks are shared or exclusive, and an abort gives them back', async () => {
  const locks = createStorageLocks();
  const [first, second] = await Promise.all([
    locks.acquire('test', 'shared').promise,
    locks.acquire('test', 'shared').promise,
  ]);
  // Two shared holders are in the way, and with `ifAvailable` the answer is nothing at once
  // instead of a wait.
  expect(await locks.acquire('test', 'exclusive', true).promise).toBeUndefined();
  const givenUp = locks.acquire('test', 'exclusive');
  givenUp.abort();
  await expect(givenUp.promise).rejects.toThrow('Application SDK storage lock acquisition canceled');
  first?.release();
  second?.release();
  const held = locks.acquire('test', 'exclusive');
  expect(await held.promise).toBeDefined();
  // The promise has been answered already, so here the abort only frees the lock. Without that the
  // next request would wait forever.
  held.abort();
  const last = await locks.acquire('test', 'exclusive').promise;
  last?.release();
  expect(last).toBeDefined();
});
