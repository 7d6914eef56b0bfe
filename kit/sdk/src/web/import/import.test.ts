/*
 * Runs the import against a fake origin, whose storage, fence and records are shared by the pages
 * and imports of a test. Coverage is granted at once, so what varies is the old data, the pages
 * still open and the moment of a failure. The results, the fence and the stored values then show
 * who owns the preferences.
 */
import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';

import { LegacyCompatibleStorageOwner } from '../../storage/LegacyCompatibleStorageOwner';
import { createFakeOrigin } from '../storage/fakePages';
import { readLegacyPreference } from './readLegacyPreference';
import { runLegacyPreferencesImport } from './runLegacyPreferencesImport';

type Origin = ReturnType<typeof createFakeOrigin>;

/**
 * The move calls `assertActive` again and again, so a test can let it throw to break the import
 * off at a chosen point.
 */
function runImport({ ports, createPlatform }: Origin, assertActive = () => {}) {
  const coverage = {
    acquire: () => ({ promise: Promise.resolve({ assertActive, release: () => {} }), abort: () => {} }),
  };
  return runLegacyPreferencesImport({
    namespace: 'test',
    variant: 'web',
    createPlatform,
    createLegacyPorts: () => ({ ...ports, coverage }),
  });
}

async function openOldPage({ ports, storage, createPlatform }: Origin, settings: object) {
  const environment = {
    createPorts: () => ports,
    storage,
    credentials: createPlatform().credentials,
    page: new EventTarget(),
  };
  const owner = new LegacyCompatibleStorageOwner('web', () => true, environment);
  await owner.start();
  // The spread reads all fields of an observable, so whatever tracks the snapshot depends on each
  // of them.
  owner.facade.bindSnapshot('appSettings', () => ({ ...settings }));
  return owner;
}

test('pages that still write the old keys keep each their own changes, and all of them are imported, once', async () => {
  const origin = createFakeOrigin({ lang: 'de', pwaState: 'unheard of' });
  const [first, second] = [0, 1].map(() => observable({ themeMode: 'dark', volumeAudio: 100 }));
  const pages = [await openOldPage(origin, first!), await openOldPage(origin, second!)];
  // Each page knows its own change only. The import follows without a wait for their saves, so it
  // has to let both pages finish writing first.
  runInAction(() => [Object.assign(first!, { themeMode: 'light' }), Object.assign(second!, { volumeAudio: 30 })]);

  // 'light' comes from the first page and 30 from the second; the unknown state arrives as 'IDLE'.
  const data = { locale: 'de', pwaState: 'IDLE', appSettings: { themeMode: 'light', volumeAudio: 30 } };
  expect(await runImport(origin).promise).toEqual({ revision: 1, data });
  // A completed move raises the epoch from 1 to 2.
  expect(origin.ports.fence.record).toMatchObject({
    epoch: 2,
    owners: { preferences: { kind: 'sdk', namespace: 'test' } },
  });
  // The name space owns the preferences by now, so the changed old key is ignored: still 'de',
  // still revision 1.
  origin.storage.setItem('lang', 'fr');
  expect(await runImport(origin).promise).toEqual({ revision: 1, data });
  await Promise.all(pages.map((page) => page.close()));
});

test('an import that breaks off after copying leaves the old keys in charge, and the next one finishes it', async () => {
  const origin = createFakeOrigin({ lang: 'de' });
  const breakOff = () => {
    // Coverage holds until the envelope carries the mark of the import, so the failure falls
    // between the copy and the change of owner.
    if (JSON.stringify(origin.records.read('envelope') ?? {}).includes('legacySource'))
      throw new Error('No longer alone');
  };
  await expect(runImport(origin, breakOff).promise).rejects.toThrow('No longer alone');
  expect(origin.ports.fence.record).toMatchObject({
    epoch: 1,
    pending: { failed: true },
    owners: { preferences: { kind: 'legacy' } },
  });
  // The envelope already holds 'de' from the first attempt. The second one must copy again, since
  // the old keys stayed in charge and may have changed.
  origin.storage.setItem('lang', 'fr');
  expect((await runImport(origin).promise).data).toEqual({ locale: 'fr' });
});

test('a name space that is in use is not overwritten, and an import that is aborted does nothing', async () => {
  const origin = createFakeOrigin({ lang: 'de' });
  const aborted = runImport(origin);
  // Aborted in the same turn, before the move has taken its first step.
  aborted.abort();
  await expect(aborted.promise).rejects.toThrow('LEGACY_TRANSITION_ABORTED');
  const engine = await origin.open();
  // After a regular write the envelope is no longer pristine, so the import has to refuse and 'es'
  // must survive.
  engine.write('locale', 'es');
  await engine.flush();
  engine.close();
  await expect(runImport(origin).promise).rejects.toThrow('LEGACY_PREFERENCES_IMPORT_CONFLICT');
  expect((await origin.open()).read('locale')).toBe('es');
});

// Cut-off JSON, a value of the wrong type and an unknown cache version each reject with their own
// code; none is skipped.
test.each([
  [{ '14:appSettingsStore': '{"themeMode' }, 'INVALID_LEGACY_JSON'],
  [{ '14:appSettingsStore': '{"volumeAudio":"loud"}' }, 'INVALID_LEGACY_DTO'],
  [{ cacheVersion: '15' }, 'UNSUPPORTED_LEGACY_CACHE_VERSION'],
])('%j stops the import', async (entries, code) => {
  await expect(runImport(createFakeOrigin(entries)).promise).rejects.toThrow(code);
});

test('only the web reads snapshots under an older version', () => {
  // The stored version is 13 while the key says 14: the web still finds the volume of 5, the
  // desktop finds nothing.
  const { records } = createFakeOrigin({ cacheVersion: '"13"', '14:appSettingsStore': '{"volumeAudio":5}' });
  expect(readLegacyPreference('web', 'appSettings', records)).toEqual({ volumeAudio: 5 });
  expect(readLegacyPreference('desktop', 'appSettings', records)).toBeUndefined();
});
