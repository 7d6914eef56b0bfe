/*
 * Runs several engines against one fake origin, the way tabs share their storage, and checks what
 * is left when they save, vanish or get in each other's way. A change goes through a bound mobx
 * store into the drafts of its engine, then by `flush` into the envelope or by `journalSync` into
 * a journal. Results are mostly read through one more engine, whose start folds in the journals
 * left behind. Timers are faked, so a delayed save needs a test to move the clock. Some tests put
 * stale or unreadable records straight into the storage.
 */
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createFakeOrigin } from './fakePages';
import { PreferencesEngine } from './PreferencesEngine';
import { PreferencesStorageOwner } from './PreferencesStorageOwner';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Origin = ReturnType<typeof createFakeOrigin>;

/**
 * The store begins with its defaults, overlaid with what is stored. Where nothing is stored yet,
 * `read` gives undefined, and spreading that adds nothing.
 */
async function openTab(origin: Origin) {
  const engine = await origin.open();
  const store = observable({
    locale: 'en',
    themeMode: 'dark',
    volumeAudio: 100,
    ...(engine.read('appSettings') as object),
  });
  // The copy holds `locale` too, yet the expected envelopes have it only under its own id: the
  // encoder leaves it out here.
  engine.bindSnapshot('appSettings', () => ({ ...store }));
  engine.bindSnapshot('locale', () => store.locale);
  return {
    engine,
    // One action for the whole patch, so the reactions see it as one change, and the draft is
    // there when `change` returns.
    change: (patch: Partial<typeof store>) => void runInAction(() => Object.assign(store, patch)),
    // Leaves without a flush, so the changes stay behind in a journal. The journal has to come
    // before `close`, which ends the phases that allow it.
    vanish() {
      engine.captureAndFreeze();
      engine.journalSync();
      engine.close();
    },
  };
}

/**
 * Changes the origin as well: the start of the new engine commits, and that folds in and removes
 * the journals it finds.
 */
const readAnew = async (origin: Origin) => (await origin.open()).readSnapshot().data;

// Each change starts the delay anew: with changes at 0 and 800 ms the save is due at 1800, so at
// 1600 the revision is still 0.
test('a change is saved a second after the last one, and one that was taken back is not', async () => {
  const origin = createFakeOrigin();
  const { engine, change } = await openTab(origin);
  change({ volumeAudio: 50 });
  await vi.advanceTimersByTimeAsync(800);
  change({ volumeAudio: 40 });
  await vi.advanceTimersByTimeAsync(800);
  expect(origin.records.read('envelope')).toMatchObject({ revision: 0 });
  await vi.advanceTimersByTimeAsync(200);
  expect(origin.records.read('envelope')).toMatchObject({ revision: 1, data: { appSettings: { volumeAudio: 40 } } });
  // 40 is what the envelope has by now, and no journal could hold the 30, so the draft is dropped.
  change({ volumeAudio: 30 });
  change({ volumeAudio: 40 });
  expect(engine.hasUnsavedChanges).toBe(false);
});

// Both tabs open before either changes anything, so the second works from values that are out of
// date once the first has saved. Its untouched `themeMode` must not bring 'dark' back.
test.each(['saves', 'vanishes'])('a tab that %s keeps what another one has changed in other fields', async (way) => {
  const origin = createFakeOrigin();
  const [first, second] = [await openTab(origin), await openTab(origin)];
  first.change({ themeMode: 'light', locale: 'de' });
  second.change({ volumeAudio: 30 });
  await first.engine.flush();
  if (way === 'saves') await second.engine.flush();
  else second.vanish();
  expect(await readAnew(origin)).toEqual({ locale: 'de', appSettings: { themeMode: 'light', volumeAudio: 30 } });
});

test('the last change counts, also in a tab that vanishes with it after another has changed the same', async () => {
  const origin = createFakeOrigin();
  const [first, second] = [await openTab(origin), await openTab(origin)];
  first.change({ themeMode: 'light', volumeAudio: 50 });
  await first.engine.flush();
  // Makes the second tab read the envelope again. Its journal is then made against 'light' and 50,
  // so 'system' counts as the later choice, and the untouched volume stays 50 instead of going
  // back to 100.
  origin.events.dispatchEvent(Object.assign(new Event('storage'), { key: null, storageArea: origin.storage }));
  second.change({ themeMode: 'system' });
  second.vanish();
  expect(await readAnew(origin)).toMatchObject({ appSettings: { themeMode: 'system', volumeAudio: 50 } });
});

test('of a journal in conflict the rest applies, and it goes; an open tab in conflict is blocked', async () => {
  const origin = createFakeOrigin();
  const [first, gone, open] = [await openTab(origin), await openTab(origin), await openTab(origin)];
  first.change({ themeMode: 'light', locale: 'de' });
  await first.engine.flush();
  // No event has told this tab of the first one's save, so its journal is still made against
  // 'dark' and no locale. Both of those fields are in conflict with the envelope, and only the
  // volume applies.
  gone.change({ themeMode: 'system', locale: 'fr', volumeAudio: 30 });
  gone.vanish();
  expect(await readAnew(origin)).toEqual({ locale: 'de', appSettings: { themeMode: 'light', volumeAudio: 30 } });
  expect(origin.records.listNames().toSorted()).toEqual(['envelope', 'metadata']);

  // This tab began without a stored locale, and 'de' is there now. A live draft in conflict fails
  // the whole commit, where a journal would only lose the part concerned, and the draft stays
  // unsaved.
  open.change({ locale: 'es' });
  await expect(open.engine.flush()).rejects.toThrow('STORAGE_CONFLICT');
  expect([open.engine.state.phase, open.engine.hasUnsavedChanges]).toEqual(['blocked', true]);
});

// `pwaState` is the one id whose conflict is passed over. The late answer is dropped with the
// commit, so it neither blocks the tab nor counts as unsaved.
test('a tab that answers the offer to install after another has accepted it goes on saving', async () => {
  const origin = createFakeOrigin();
  const tabs = [await openTab(origin), await openTab(origin)].map((tab) => {
    const answer = observable.box('OFFERED_INSTALL');
    tab.engine.bindSnapshot('pwaState', () => answer.get());
    return { ...tab, answer: (value: string) => runInAction(() => answer.set(value)) };
  });
  const [first, late] = tabs;
  first!.answer('INSTALLED');
  await first!.engine.flush();
  late!.answer('SKIPPING_OFFER_INSTALL');
  late!.change({ volumeAudio: 30 });
  await late!.engine.flush();
  expect(await readAnew(origin)).toMatchObject({ pwaState: 'INSTALLED', appSettings: { volumeAudio: 30 } });
  expect([late!.engine.state.phase, late!.engine.hasUnsavedChanges]).toEqual(['ready', false]);
});

// The second journal says 70, which the envelope has already. It must be written all the same, or
// the first journal with its 10 would be folded in by the next page.
test('only the newest journal of a page counts, also one that takes everything back', async () => {
  const origin = createFakeOrigin();
  const tab = await openTab(origin);
  tab.change({ volumeAudio: 70 });
  await tab.engine.flush();
  tab.change({ volumeAudio: 10 });
  tab.engine.captureAndFreeze();
  tab.engine.journalSync();
  tab.engine.resume();
  tab.change({ volumeAudio: 70 });
  tab.vanish();
  expect(await readAnew(origin)).toMatchObject({ appSettings: { volumeAudio: 70 } });
});

// `pagehide` writes a journal but leaves the engine ready. The reader has folded that journal in
// by the time the page goes on, and the draft for 'light' then meets its own value without a
// conflict.
test('a page that is left keeps what was changed last, and goes on when it comes back', async () => {
  const origin = createFakeOrigin();
  const { engine, change } = await openTab(origin);
  change({ themeMode: 'light' });
  origin.events.dispatchEvent(new Event('pagehide'));
  expect(await readAnew(origin)).toMatchObject({ appSettings: { themeMode: 'light' } });
  change({ volumeAudio: 30 });
  await engine.flush();
  expect(await readAnew(origin)).toMatchObject({ appSettings: { themeMode: 'light', volumeAudio: 30 } });
});

test('a commit waits for the envelope that the last holder of the lock has written', async () => {
  const origin = createFakeOrigin();
  const [first, second] = [await openTab(origin), await openTab(origin)];
  const stale = origin.records.read('envelope');
  first.change({ themeMode: 'light' });
  await first.engine.flush();
  const fresh = origin.records.read('envelope');
  // Puts the old envelope back, as if the write of the first tab had not become visible to the
  // second one yet.
  origin.records.write('envelope', stale);

  second.change({ volumeAudio: 30 });
  // Not awaited here, because it can't finish before the fresh envelope is back. Committing on the
  // stale one would lose 'light'.
  const saving = second.engine.flush();
  await vi.advanceTimersByTimeAsync(500);
  origin.records.write('envelope', fresh);
  origin.events.dispatchEvent(Object.assign(new Event('storage'), { key: null, storageArea: origin.storage }));
  await saving;
  expect(await readAnew(origin)).toEqual({ appSettings: { themeMode: 'light', volumeAudio: 30 } });
});

test('a password is read back and stored nowhere, also one that was found in the envelope', async () => {
  const origin = createFakeOrigin();
  const login = { enteredName: 'anna', enteredPassword: 'Quokka' };
  // Creates valid metadata and an envelope, which the next step then overwrites with a login in
  // plain text.
  (await origin.open()).close();
  origin.records.write('envelope', {
    ...(origin.records.read('envelope') as object),
    data: { connectionSettings: login },
  });
  const engine = await origin.open();
  expect(engine.read('connectionSettings')).toEqual(login);

  // Without a context the encoder refuses this login; with `availableAuthForm` it passes.
  expect(() => engine.write('connectionSettings', login)).toThrow('INVALID_STORAGE_DTO');
  engine.write('connectionSettings', { ...login, displayName: 'Anna' }, { availableAuthForm: true });
  // Puts the draft into the storage at once, so that the search for the password covers a journal
  // as well as the envelope.
  engine.journalSync();
  expect(engine.read('connectionSettings')).toMatchObject(login);
  expect(JSON.stringify(origin.storage.toObject())).not.toContain('Quokka');
  engine.write('connectionSettings', login, { availableAuthForm: false });
  expect(engine.read('connectionSettings')).toEqual({ isRegisteredUser: false });
});

/**
 * Valid records, from which the cases below each change one thing.
 */
const envelope = { formatVersion: 2, generation: 1, variant: 'web', revision: 1, appliedJournals: [], data: {} };
const journal = { formatVersion: 2, generation: 1, baseRevision: 0, baseline: {}, data: { pwaState: 'IDLE' } };

// The envelope of a fresh origin has revision 0, so a journal based on revision 5 can't belong to
// it. Likewise an import at revision 2 doesn't fit an envelope at 1, and `snapshotIds` may not
// name a scalar.
test.each([
  [
    'metadata',
    { formatVersion: 2, protocolVersion: 1, generation: 1, variant: 'desktop' },
    'UNSUPPORTED_STORAGE_METADATA',
  ],
  ['envelope', { ...envelope, appliedJournals: undefined }, 'UNSUPPORTED_STORAGE_RECEIPTS'],
  ['envelope', { ...envelope, data: { locale: 7 } }, 'INVALID_STORAGE_DTO'],
  [
    'envelope',
    { ...envelope, legacySource: { transitionId: 't', sourceEpoch: 1, importedRevision: 2 } },
    'UNSUPPORTED_STORAGE_PROVENANCE',
  ],
  ['journal:a:1', { ...journal, baseRevision: 5 }, 'UNSUPPORTED_STORAGE_JOURNAL'],
  ['journal:a:1', { ...journal, snapshotIds: ['pwaState'] }, 'UNSUPPORTED_STORAGE_JOURNAL'],
])('an unreadable %s stops the start and stays as it is: %j', async (name, record, code) => {
  const origin = createFakeOrigin();
  (await origin.open()).close();
  origin.records.write(name, record);
  // The whole storage is compared, so a start that fails must not have written, repaired or
  // removed a single record.
  const before = origin.storage.toObject();
  await expect(origin.open()).rejects.toThrow(code);
  expect(origin.storage.toObject()).toEqual(before);
});

test('an open page keeps out whoever wants the name space alone, and stops when the generation changes', async () => {
  const origin = createFakeOrigin();
  const { engine, change } = await openTab(origin);
  // Built by hand, because `origin.open` gives an engine that has started already, and the mode is
  // settled by the first start.
  await expect(new PreferencesEngine('web', 'test', origin.createPlatform()).startExclusive()).rejects.toThrow(
    'ACTIVE_STORAGE_WRITERS',
  );
  origin.records.write('metadata', { ...(origin.records.read('metadata') as object), generation: 2 });
  change({ volumeAudio: 1 });
  await expect(engine.flush()).rejects.toThrow('WRITER_GENERATION_CHANGED');
  expect(engine.state.phase).toBe('blocked');
});

test('the owner takes nothing while the application is paused, and tells of what a full storage has lost', async () => {
  const origin = createFakeOrigin();
  let canWrite = false;
  const owner = new PreferencesStorageOwner(
    'web',
    { namespace: 'test', canWrite: () => canWrite },
    origin.createPlatform,
  );
  await owner.start();
  expect(() => owner.facade.write('locale', 'de')).toThrow('PREFERENCES_NOT_WRITABLE');
  canWrite = true;
  owner.facade.write('locale', 'de');
  // From here on writes fail. The quota code doesn't block the engine, and the draft outlives both
  // the failed flush and `close`, so 'de' can still be read and is reported as unsaved.
  origin.storage.capacity = 0;
  await expect(owner.flush()).rejects.toThrow('STORAGE_QUOTA_EXCEEDED');
  owner.close();
  expect(owner.facade.read('locale')).toBe('de');
  await expect(owner.flush()).rejects.toThrow('STORAGE_CLOSED_WITH_UNSAVED_CHANGES');
});
