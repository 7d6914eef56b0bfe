/*
 * Checks against the browser's real IndexedDB and localStorage what the token collection and the
 * certificate trust storage leave on the disk. Tests write through one collection, stop it, and
 * open a second one to play the next page load, or first plant a record in an older or damaged
 * form. The disk is emptied before each test and once at the end, since all of them share the same
 * databases.
 */
import { createCredentialStore } from '@pelora/sdk';
import { deleteDB, openDB } from 'idb';
import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest';

import { CertificateTrustStorage, TRUST_DATABASE_NAME } from './certificates/CertificateTrustStorage';
import { TokenCollection } from './tokens/TokenCollection';
import { TOKEN_DATABASE } from './tokens/TokenCollectionDatabase';

const { databaseName, storeName, keyCollection } = TOKEN_DATABASE;
const TOKEN = { tokenId: 'secret-id', origin: 'conf.example.org', refreshToken: 'refresh-secret' };

async function emptyDisk() {
  localStorage.clear();
  await Promise.all([deleteDB(databaseName), deleteDB(TRUST_DATABASE_NAME)]);
}

beforeEach(emptyDisk);
afterAll(emptyDisk);

/**
 * The default key is the same at each call, so a second open() can read what the first one sealed.
 * The stop is registered before the start, because a connection left open can hold up the deletion
 * of the database in emptyDisk.
 */
async function open(key = 'ab'.repeat(32)) {
  const collection = new TokenCollection({ credentialStore: createCredentialStore({ space: 'tokens', key }) });
  onTestFinished(() => collection.stop());
  await collection.start();
  return collection;
}

async function readDisk(): Promise<string> {
  // Without a version idb opens the database as it stands and upgrades nothing.
  const database = await openDB(databaseName);
  const records = await database.getAll(storeName);
  database.close();
  return JSON.stringify([records, Object.entries(localStorage)]);
}

/**
 * Writes the form in which the refresh token lies in the record itself. The store is created in
 * the upgrade, which runs because emptyDisk has removed the database before. Version 1 is the
 * current one, so 2 plays a newer client.
 */
async function writeOldRecord(version: number, refreshTokens: unknown = { [TOKEN.tokenId]: TOKEN }) {
  const database = await openDB(databaseName, version, { upgrade: (fresh) => void fresh.createObjectStore(storeName) });
  await database.put(storeName, { refreshTokens }, keyCollection);
  database.close();
}

test('only the refresh token outlives the page, unreadable like its id, and nothing of it outlives its removal', async () => {
  const first = await open();
  await first.setRegularToken({ ...TOKEN, accessToken: { token: 'access-secret', expiresIn: 1 } });
  await first.activateRegularToken(TOKEN.tokenId);
  first.stop();
  // The save fails before it touches the secrets, so the token is still there for the second
  // collection.
  await expect(first.clearRegularToken(TOKEN.tokenId)).rejects.toThrow('Data base not opened');
  // The id, the refresh token and the access token of this test all contain this word, so one
  // check covers the three.
  expect(await readDisk()).not.toContain('secret');

  const second = await open();
  // The access token was never saved, and neither was the choice of the active profile.
  expect(second.regularTokens).toEqual([{ ...TOKEN, exist: 'refreshOnly' }]);
  expect(second.activeRegularToken.exist).toBe('nothing');
  await second.retainRegularTokens([]);
  // One record with no tokens in the database, and not a single entry in localStorage.
  expect(await readDisk()).toBe('[[{"refreshTokens":{}}],[]]');
});

test('a damaged record keeps nobody out', async () => {
  // Null, a text and an object without origin are each left out, while d, with its three text
  // fields, is kept.
  await writeOldRecord(1, { a: null, b: 'text', c: { tokenId: 'c' }, d: TOKEN });
  expect((await open()).regularTokens).toMatchObject([TOKEN]);
});

test('a token that was stored in the clear is read, and protected at the next save', async () => {
  await writeOldRecord(1);
  const collection = await open();
  expect(collection.regularTokens).toMatchObject([TOKEN]);
  // Activation changes no token, but it saves the whole collection, and that replaces the clear
  // text with a reference.
  await collection.activateRegularToken(TOKEN.tokenId);
  expect(await readDisk()).not.toContain('secret');
});

test('a token sealed with another key is dropped', async () => {
  const first = await open();
  await first.setRegularToken(TOKEN);
  first.stop();
  expect((await open('cd'.repeat(32))).regularTokens).toEqual([]);
});

test('the database of a newer client makes way', async () => {
  await writeOldRecord(2);
  const collection = await open();
  expect(collection.regularTokens).toEqual([]);
  // Passes only if the older database was created anew with its store; otherwise the save would
  // reject.
  await collection.setRegularToken(TOKEN);
});

test('trust is kept by profile, and a storage that is closed while it opens stays closed', async () => {
  const storage = new CertificateTrustStorage();
  onTestFinished(() => storage.close());
  const trustOf = (profileId: string, fingerprint256: string) => ({ profileId, origin: 'host', fingerprint256 });
  await storage.open();
  // The second record for profile a replaces the first, so only NEW is left of it.
  for (const record of [trustOf('a', 'OLD'), trustOf('a', 'NEW'), trustOf('b', 'BB')]) await storage.put(record);
  await storage.delete(['b', 'unknown']);

  const opening = storage.open();
  // Closed in the same step, before the opening can finish; the opening must then reject instead
  // of leaving a connection behind.
  storage.close();
  await expect(opening).rejects.toThrow('open cancelled');
  await expect(storage.getAll()).rejects.toThrow('not open');
  await storage.open();
  expect(await storage.getAll()).toEqual([trustOf('a', 'NEW')]);
});
