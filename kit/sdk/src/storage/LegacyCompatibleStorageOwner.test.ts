/*
 * Runs the storage owner on in-memory storage, fake ports and a bare event target as its page,
 * with mobx observables in the part of the stores. `startPage` opens and starts an owner, and
 * giving it the storage of an earlier page acts out a restart. Timers are faked, so a delayed save
 * happens only when a test advances the clock, while `flush`, `close` and `pagehide` have to save
 * without that.
 */
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createCredentialStore } from '../credentials/createCredentialStore';
import { createFakeStoragePorts, MemoryStorage } from './fakes';
import { DEFAULT_LEGACY_FENCE } from './legacyFence';
import { LegacyCompatibleStorageOwner } from './LegacyCompatibleStorageOwner';
import { LEGACY_WRITERS_LOCK } from './LegacyWriter';

/**
 * Every page here uses the same key, so one opened on an earlier page's storage can get back the
 * password kept there.
 */
const KEY = '00112233445566778899aabbccddeeff00112233445566778899aabbccddeeff';
/**
 * The keys start with the cache version, the same 14 that `cacheVersion` holds as JSON text.
 */
const SETTINGS = '14:appSettingsStore';
const CONNECTION = '14:userConnectionSettingsStore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A page that opens on what `entries` hold, or on the storage of an earlier page. */
function openPage(entries: Record<string, string> | MemoryStorage = {}) {
  // Plain entries get a valid version unless they bring their own. A `MemoryStorage` is taken as
  // it is, which lets a test open on one without a version.
  const storage = entries instanceof MemoryStorage ? entries : new MemoryStorage({ cacheVersion: '"14"', ...entries });
  const page = new EventTarget();
  const ports = createFakeStoragePorts();
  const credentials = createCredentialStore({ space: 'connectionSettings', key: KEY, storage });
  const environment = { createPorts: () => ports, storage, credentials, page };
  const owner = new LegacyCompatibleStorageOwner('desktop', () => true, environment);
  return { owner, facade: owner.facade, storage, page, ports };
}

/**
 * Rejects when the start fails, so tests of a failing or interrupted start use `openPage` instead.
 */
async function startPage(entries?: Parameters<typeof openPage>[0]) {
  const opened = openPage(entries);
  await opened.owner.start();
  return opened;
}

/**
 * Compares an error by its code alone, whatever its message and cause are.
 */
const codeOf = (code: string) => expect.objectContaining({ code }) as unknown;
/**
 * The snapshots include `hotkeys` as well, yet the stored texts expected below hold only
 * `volumeAudio`.
 */
const createSettings = () => observable({ volumeAudio: 10, hotkeys: ['Alt + A'] });
const profile = (fields = {}) => ({
  uuid: 'p',
  profileName: 'Work',
  sipServerUrl: 'a',
  isRegisteredUser: true,
  ...fields,
});
const connectionSettings = (fields = {}) => ({ connectionProfiles: { _items: { p: profile(fields) } } });

test('a burst of changes is saved once, a second after the last', async () => {
  const { facade, storage } = await startPage();
  const settings = createSettings();
  facade.bindSnapshot('appSettings', () => ({ ...settings }));
  // Spying starts after the binding, so only writes caused by the burst are counted.
  const setItem = vi.spyOn(storage, 'setItem');
  for (let volumeAudio = 0; volumeAudio < 50; volumeAudio++)
    runInAction(() => Object.assign(settings, { volumeAudio }));
  // The last change sets 49. At 999 ms nothing may be written yet, and one more millisecond brings
  // the single write.
  vi.advanceTimersByTime(999);
  expect(setItem).not.toHaveBeenCalled();
  expect(facade.hasUnsavedChanges).toBe(true);
  vi.advanceTimersByTime(1);
  expect(setItem.mock.calls).toEqual([[SETTINGS, '{"volumeAudio":49}']]);
  // Ten more seconds show that no other save was left waiting.
  vi.advanceTimersByTime(10_000);
  expect(setItem).toHaveBeenCalledTimes(1);
  expect(facade.hasUnsavedChanges).toBe(false);
});

test('a page that goes away saves at once', async () => {
  const { facade, storage, page } = await startPage();
  const settings = createSettings();
  facade.bindSnapshot('appSettings', () => ({ ...settings }));
  runInAction(() => (settings.volumeAudio = 20));
  // The clock isn't advanced: the save has to happen within the event, since a page that goes away
  // may get no later turn.
  page.dispatchEvent(new Event('pagehide'));
  expect(storage.getItem(SETTINGS)).toBe('{"volumeAudio":20}');
});

test('an orderly end saves what the stores held at its start', async () => {
  const { owner, facade, storage } = await startPage();
  const settings = createSettings();
  const locale = observable.box('en');
  facade.bindSnapshot('appSettings', () => ({ ...settings }));
  facade.bindSnapshot('locale', () => locale.get());
  runInAction(() => {
    settings.volumeAudio = 20;
    locale.set('de');
  });
  owner.captureAndFreeze();
  // This change comes after the capture, so the 20 taken before is what gets written, not 30.
  runInAction(() => (settings.volumeAudio = 30));
  owner.journalSync();
  expect(storage.toObject()).toMatchObject({ [SETTINGS]: '{"volumeAudio":20}', lang: 'de' });
  expect(() => facade.write('appSettings', {})).toThrow('STORAGE_FROZEN');
  // Flushing is harmless both while frozen and after closing, as long as nothing is left unsaved.
  await owner.flush();
  await owner.close();
  await owner.flush();
  expect(facade.state.phase).toBe('closed');
});

test('the locale is stored as plain text, at once', async () => {
  const { facade, storage } = await startPage();
  expect(facade.read('locale')).toBeUndefined();
  const locale = observable.box<unknown>('en');
  const unbind = facade.bindSnapshot('locale', () => locale.get());
  // Binding alone writes the current locale; no change and no timer is needed.
  expect(storage.getItem('lang')).toBe('en');
  runInAction(() => locale.set('vi-VN'));
  expect(facade.read('locale')).toBe('vi-VN');
  // A number is no locale. The error lands in the state instead of being thrown at the code that
  // changed the store, and the last good text stays.
  runInAction(() => locale.set(5));
  expect(facade.state.error).toEqual(codeOf('LEGACY_SETTINGS_INVALID_DTO'));
  unbind();
  runInAction(() => locale.set('ru'));
  expect(storage.getItem('lang')).toBe('vi-VN');
});

test('a value that is only written makes room for a store', async () => {
  const { facade, storage } = await startPage();
  facade.write('appSettings', { volumeAudio: 1, unknown: true });
  // `unknown` is missing from the text because encoding drops fields that the schema doesn't have.
  expect(storage.getItem(SETTINGS)).toBe('{"volumeAudio":1}');
  facade.write('appSettings', { volumeAudio: 2 });
  const settings = createSettings();
  const unbind = facade.bindSnapshot('appSettings', () => ({ ...settings }));
  // Binding doesn't write the store's 10 yet; the last written 2 stays until the next save.
  expect(storage.getItem(SETTINGS)).toBe('{"volumeAudio":2}');
  // While a store is bound it alone supplies the value, so both a write and a second store are
  // refused.
  expect(() => facade.write('appSettings', {})).toThrow('LEGACY_SETTINGS_ALREADY_BOUND');
  expect(() => facade.bindSnapshot('appSettings', () => ({}))).toThrow('LEGACY_SETTINGS_ALREADY_BOUND');
  await facade.flush();
  expect(storage.getItem(SETTINGS)).toBe('{"volumeAudio":10}');
  unbind();
  // After unbinding, the preference can be written directly again.
  facade.write('appSettings', { volumeAudio: 3 });
  expect(facade.read('appSettings')).toEqual({ volumeAudio: 3 });
});

test('one broken store costs the others nothing', async () => {
  const { owner, facade, storage } = await startPage();
  const hardware = observable<Record<string, unknown>>({ isActiveHardwareNotification: true });
  const settings = createSettings();
  facade.bindSnapshot('hardwareNotification', () => ({ ...hardware }));
  facade.bindSnapshot('appSettings', () => ({ ...settings }));
  runInAction(() => (hardware.isActiveHardwareNotification = 'yes'));
  // The caller gets the original error, while the state wraps it as `STORAGE_FLUSH_FAILED`. The
  // other store's value is saved nevertheless.
  await expect(facade.flush()).rejects.toEqual(codeOf('LEGACY_SETTINGS_INVALID_DTO'));
  expect(storage.getItem(SETTINGS)).toBe('{"volumeAudio":10}');
  expect([facade.hasUnsavedChanges, facade.state.error]).toEqual([true, codeOf('STORAGE_FLUSH_FAILED')]);

  runInAction(() => (settings.volumeAudio = 20));
  // Capture and journal both throw because of the broken store, but the valid 20 is still taken
  // and written.
  expect(() => owner.captureAndFreeze()).toThrow('LEGACY_SETTINGS_INVALID_DTO');
  expect(() => owner.journalSync()).toThrow('LEGACY_SETTINGS_INVALID_DTO');
  expect(storage.getItem(SETTINGS)).toBe('{"volumeAudio":20}');
  await expect(owner.close()).rejects.toThrow('Legacy writer cleanup failed');
  // A closed owner can't save any more, so flushing it reports the loss instead of passing
  // silently.
  await expect(owner.flush()).rejects.toEqual(codeOf('STORAGE_CLOSED_WITH_UNSAVED_CHANGES'));
});

test('what a full storage refused is saved when there is room', async () => {
  const { facade, storage } = await startPage();
  const settings = createSettings();
  facade.bindSnapshot('appSettings', () => ({ ...settings }));
  // With no capacity the write fails. The change must still count as unsaved, or the later flush
  // would have nothing to do.
  storage.capacity = 0;
  await expect(facade.flush()).rejects.toThrow('full');
  expect(facade.hasUnsavedChanges).toBe(true);
  storage.capacity = Infinity;
  await facade.flush();
  expect([storage.getItem(SETTINGS), facade.hasUnsavedChanges]).toEqual(['{"volumeAudio":10}', false]);
});

test('a password is never in a stored text, and is back after a restart', async () => {
  const { owner, facade, storage } = await startPage();
  // `deep: false` keeps the plain object as it is instead of turning its contents into
  // observables.
  const box = observable.box(connectionSettings({ enteredPassword: 'secret word' }), { deep: false });
  facade.bindSnapshot('connectionSettings', () => box.get());
  await owner.close();
  // Not even the field name may remain in the stored text, let alone the password.
  expect(JSON.stringify(storage.toObject())).not.toMatch(/secret|enteredPassword/);

  const next = await startPage(storage);
  expect(next.facade.read('connectionSettings')).toEqual(connectionSettings({ enteredPassword: 'secret word' }));
  // Writing the record without a password also removes the one kept apart from it. Only the record
  // and the version are left in the storage.
  next.facade.write('connectionSettings', connectionSettings());
  expect(next.facade.read('connectionSettings')).toEqual(connectionSettings());
  expect(Object.keys(storage.toObject()).toSorted()).toEqual([CONNECTION, 'cacheVersion'].toSorted());
});

test.each(['old secret', ''])(
  'the password "%s" of an old record leaves it when it is read',
  async (enteredPassword) => {
    const old = connectionSettings({ enteredPassword });
    const { facade, storage } = await startPage({ [CONNECTION]: JSON.stringify(old) });
    // The first read returns the old record whole but rewrites its text without the password. The
    // second read shows that the password survived the move, and that an empty one comes back as
    // empty and not as missing.
    expect(facade.read('connectionSettings')).toEqual(old);
    expect(storage.getItem(CONNECTION)).toBe(JSON.stringify(connectionSettings()));
    expect(facade.read('connectionSettings')).toEqual(old);
  },
);

test.each([
  ['no JSON', { [SETTINGS]: '{"volumeAudio":' }, 'LEGACY_SETTINGS_INVALID_JSON'],
  ['a wrong value', { [SETTINGS]: '{"volumeAudio":"loud"}' }, 'LEGACY_SETTINGS_INVALID_DTO'],
  ['another version', { cacheVersion: '"13"' }, 'UNSUPPORTED_LEGACY_CACHE_VERSION'],
])('reading tells of %s', async (_title, entries, code) => {
  const { facade, storage } = await startPage();
  // The entries are set after a successful start, so the error has to come from the read itself,
  // which checks the version again.
  for (const [key, text] of Object.entries(entries)) storage.setItem(key, text);
  expect(() => facade.read('appSettings')).toThrow(code);
});

test.each([
  ['no version vouches for the snapshots', { [SETTINGS]: '{}' }, 'LEGACY_CACHE_UNVERIFIED_SNAPSHOT'],
  ['the version is unknown', { cacheVersion: '"15"' }, 'UNSUPPORTED_LEGACY_CACHE_VERSION'],
])('does not start when %s', async (_title, entries, code) => {
  // The storage is passed ready-made, because plain entries would be given a valid version.
  const { owner, facade } = openPage(new MemoryStorage(entries));
  await expect(owner.start()).rejects.toEqual(codeOf(code));
  // The state wraps the cause in `STORAGE_START_FAILED`, whereas `start` rejects with the cause
  // itself.
  expect(facade.state).toEqual({ phase: 'blocked', error: codeOf('STORAGE_START_FAILED') });
  expect(() => facade.read('appSettings')).toThrow('STORAGE_NOT_READY');
  // A failed start can't be repeated on the same owner, but closing it still works.
  await expect(owner.start()).rejects.toEqual(codeOf('STORAGE_ALREADY_STARTED'));
  await owner.close();
});

test('an empty storage gets its version', async () => {
  const { storage } = await startPage(new MemoryStorage());
  expect(storage.toObject()).toEqual({ cacheVersion: '"14"' });
});

// The numbers are promise turns to wait before closing, so that the close meets the start at
// different steps.
test.each([0, 1, 5, 20, 40])('closing ends a start that is %i turns old', async (turns) => {
  const { owner, facade, ports } = openPage(new MemoryStorage());
  // Both outcomes are handled right away, so a start that rejects during the close is no unhandled
  // rejection.
  const started = owner.start().then(
    () => 'started',
    (error: { code: string }) => error.code,
  );
  for (let turn = 0; turn < turns; turn++) await Promise.resolve();
  await owner.close();
  // How far the start got decides the outcome, so any of these is right, but it must settle.
  expect(['started', 'STORAGE_CLOSED', 'LEGACY_TRANSITION_ABORTED', 'LEGACY_WRITER_CLOSED']).toContain(await started);
  expect(facade.state.phase).toBe('closed');
  // The exclusive lock can be had, so the closed owner no longer holds the writers' lock.
  expect(await ports.locks.acquire(LEGACY_WRITERS_LOCK, 'exclusive', true).promise).toBeDefined();
});

test('the preferences of an unknown variant stay out of reach', async () => {
  // The empty environment is enough, since the variant is checked before anything in it is used.
  expect(() => new LegacyCompatibleStorageOwner('mobile' as never, () => true, {} as never)).toThrow(
    'UNSUPPORTED_STORAGE_VARIANT',
  );
  const { facade } = await startPage();
  // On the desktop these two read as undefined and refuse a store, each with its own error.
  expect([facade.read('pwaState'), facade.read('purgatoryAutoConnectionSettings')]).toEqual([undefined, undefined]);
  expect(() => facade.bindSnapshot('pwaState', () => 'IDLE')).toThrow('LEGACY_PWA_UNAVAILABLE');
  expect(() => facade.bindSnapshot('purgatoryAutoConnectionSettings', () => ({}))).toThrow('READ_ONLY_STORAGE_SCHEMA');
});

test('a page that moves the preferences gets the last changes, and no later ones', async () => {
  const { facade, storage, ports } = await startPage();
  const settings = createSettings();
  facade.bindSnapshot('appSettings', () => ({ ...settings }));
  runInAction(() => (settings.volumeAudio = 20));
  const move = { id: 'move', resource: 'preferences', namespace: 'web', phase: 'quiescing' } as const;
  ports.fence.record = { ...DEFAULT_LEGACY_FENCE, pending: move };
  ports.channel.publish();
  // Getting the exclusive lock means that the page has given up its own hold as a writer. By then
  // its last change, 20, must be stored.
  await ports.locks.acquire(LEGACY_WRITERS_LOCK, 'exclusive').promise;
  expect(storage.getItem(SETTINGS)).toBe('{"volumeAudio":20}');
  runInAction(() => (settings.volumeAudio = 30));
  // Five seconds are well past the save delay of one second, so a save still to come would have
  // shown.
  vi.advanceTimersByTime(5000);
  expect(storage.getItem(SETTINGS)).toBe('{"volumeAudio":20}');
});
