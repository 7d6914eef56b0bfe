/*
 * Checks which stores a profile lets be bound, and when a bound snapshot reaches the storage. Each
 * test starts its own saver on memory storage and fake ports, then looks at the code of a refused
 * binding or at the raw storage keys.
 */
import { onTestFinished, expect, test } from 'vitest';

import type { ApplicationVariant } from '../contracts/variants';
import { createCredentialStore } from '../credentials/createCredentialStore';
import { createFakeStoragePorts, MemoryStorage } from './fakes';
import { LegacySettingsSaver, type LegacySettingsSaverOptions } from './LegacySettingsSaver';

async function startSaver(variant: ApplicationVariant, profile?: LegacySettingsSaverOptions['profile']) {
  const storage = new MemoryStorage({ cacheVersion: '"14"' });
  const credentials = createCredentialStore({ space: 'test', key: undefined, storage });
  const ports = createFakeStoragePorts();
  const saver = new LegacySettingsSaver({ variant, profile, ports, storage, credentials, page: new EventTarget() });
  await saver.start();
  // Closing captures and writes the bound stores once more, so the storage has to be checked
  // before the test ends.
  onTestFinished(() => saver.close());
  return { saver, storage };
}

test.each([
  ['application', ['appSettings', 'hardwareNotification']],
  ['settings', ['appSettings']],
  ['desktop', ['hardwareNotification']],
] as const)('with the profile "%s" only its own stores are saved', async (profile, expected) => {
  const { saver } = await startSaver('desktop', profile);
  const accepted = (['appSettings', 'hardwareNotification'] as const).filter((id) => {
    try {
      saver.bindSnapshot(id, () => ({}));
      return true;
    } catch (error) {
      expect(error).toMatchObject({ code: 'LEGACY_SETTINGS_NOT_ACTIVE' });
      return false;
    }
  });
  expect(accepted).toEqual(expected);
});

test('a store is saved at its first change, or with `fireImmediately` as soon as it is bound', async () => {
  const { saver, storage } = await startSaver('desktop');
  // On the desktop the first snapshot itself counts as the stored value, so nothing differs and
  // the key stays null. With `fireImmediately` the comparison is overruled and '{}' is written
  // during the binding.
  saver.bindSnapshot('appSettings', () => ({ volumeAudio: 10 }));
  saver.bindSnapshot('hardwareNotification', () => ({}), { fireImmediately: true });
  expect([storage.getItem('14:appSettingsStore'), storage.getItem('14:hardwareNotification')]).toEqual([null, '{}']);
});

test('only a page in a browser remembers whether it is installed, and not with the profile "desktop"', async () => {
  const read = () => 'INSTALLED';
  const { saver, storage } = await startSaver('web', 'settings');
  saver.bindPwaState(read);
  // There is no delay to wait out: a missing stored value differs from 'INSTALLED', and this id is
  // saved without the timer.
  expect(storage.getItem('pwaState')).toBe('INSTALLED');
  // The first is refused by its profile, which lacks `pwaState`, the second by its variant alone.
  for (const { saver: refusing } of [await startSaver('web', 'desktop'), await startSaver('desktop')])
    expect(() => refusing.bindPwaState(read)).toThrow('LEGACY_PWA_UNAVAILABLE');
});
