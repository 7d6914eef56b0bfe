/*
 * Checks what the stored settings hold after an application ends: normally, with a full storage,
 * with one store that can not be saved, and at every moment of its start. The applications run on
 * fake ports and in-memory storage, and shutdown comes only from the explicit calls, because the
 * subscription to it does nothing. A test that hands the same storage to a second application sees
 * what the first one left behind.
 */
import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';

import { createApplicationSdk } from '../application/createApplicationSdk';
import { createCredentialStore } from '../credentials/createCredentialStore';
import { createFakeStoragePorts, MemoryStorage } from './fakes';
import { LegacyCompatibleStorageOwner } from './LegacyCompatibleStorageOwner';

function createApplication(storage: MemoryStorage) {
  const environment = {
    createPorts: createFakeStoragePorts,
    storage,
    credentials: createCredentialStore({ space: 'test', key: undefined, storage }),
    page: new EventTarget(),
  };
  return createApplicationSdk(
    { applicationId: 'test', variant: 'desktop', storage: { namespace: 'legacy-compatible:desktop' } },
    {
      createStorageOwner: ({ variant, canWrite }) => new LegacyCompatibleStorageOwner(variant, canWrite, environment),
      subscribeShutdown: () => () => {},
    },
  );
}

/** An application whose settings have a volume, and whatever else is bound. */
async function startApplication(storage: MemoryStorage) {
  const sdk = createApplication(storage);
  const settings = observable({ volumeAudio: 0 });
  // The spread reads every property, so MobX can notice a change to any of them, and hands out a
  // plain copy.
  sdk.lifecycle.onStart(() => sdk.storage?.bindSnapshot('appSettings', () => ({ ...settings })));
  expect(await sdk.start()).toEqual({ status: 'started' });
  const setVolume = (volumeAudio: number) => runInAction(() => Object.assign(settings, { volumeAudio }));
  return { sdk, setVolume };
}

test('an application that ends has saved its settings, and says when it could not', async () => {
  const storage = new MemoryStorage();
  const first = await startApplication(storage);
  first.setVolume(20);
  expect(await first.sdk.shutdown('user-close')).toMatchObject({ status: 'completed', unsavedData: false });
  expect(storage.getItem('14:appSettingsStore')).toBe('{"volumeAudio":20}');

  // From here every write fails for lack of room, while the text saved by the first application
  // stays readable and the second can still start.
  storage.capacity = 0;
  const second = await startApplication(storage);
  second.setVolume(30);
  expect(await second.sdk.shutdown('user-close')).toMatchObject({ status: 'failed', unsavedData: true });
});

test('a store that can not be saved takes nothing of the others with it when the application ends', async () => {
  const storage = new MemoryStorage();
  const { sdk, setVolume } = await startApplication(storage);
  const hardware = observable<Record<string, unknown>>({ isActiveHardwareNotification: true });
  sdk.storage?.bindSnapshot('hardwareNotification', () => ({ ...hardware }));
  // A text where a boolean belongs: this store is the one that fails, and the volume beside it
  // must still be saved.
  runInAction(() => (hardware.isActiveHardwareNotification = 'yes'));
  setVolume(20);
  // Changes the volume once more during the shutdown, so two saves are told apart: 20 at once, 30
  // at the end.
  sdk.lifecycle.onShutdown(() => setVolume(30));
  // Not awaited yet, so that the next line sees only what was saved before `shutdown` returned.
  const ended = sdk.shutdown('user-close');
  expect(storage.getItem('14:appSettingsStore')).toBe('{"volumeAudio":20}'); // the page may go any moment
  expect(await ended).toMatchObject({ status: 'failed', unsavedData: true });
  expect(storage.getItem('14:appSettingsStore')).toBe('{"volumeAudio":30}');
});

test('an application that ends while it starts has lost nothing, whenever that is', async () => {
  let hasStarted = false;
  // A start takes some forty turns.
  for (let turns = 0; turns < 1000 && !hasStarted; turns++) {
    const sdk = createApplication(new MemoryStorage());
    const starting = sdk.start();
    // Each await lets one round of microtasks pass. With 0 turns the shutdown follows in the same
    // breath as the start; each later round ends the application one turn further in.
    for (let turn = 0; turn < turns; turn++) await Promise.resolve();
    expect(await sdk.shutdown()).toMatchObject({ status: 'completed', unsavedData: false });
    hasStarted = (await starting).status === 'started';
  }
  // Proves that the rounds reached past the end of a start; otherwise the limit of 1000 could run
  // out with the later moments untested.
  expect(hasStarted).toBe(true);
});
