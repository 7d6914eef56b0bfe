import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';

import { createApplicationSdk } from '../application/createApplicationSdk';
import { createCredentialStore } from '../credentials/createCredentialStore';
import { createFakeStoragePorts, MemoryStorage } from './fakes';
import { LegacyCompatibleStorageOwner } from './LegacyCompatibleStorageOwner';

test('an application that ends has saved its settings, and says when it could not', async () => {
  const storage = new MemoryStorage();
  const environment = {
    createPorts: createFakeStoragePorts,
    storage,
    credentials: createCredentialStore({ space: 'test', key: undefined, storage }),
    page: new EventTarget(),
  };

  async function runApplication(volumeAudio: number) {
    const sdk = createApplicationSdk(
      { applicationId: 'test', variant: 'desktop', storage: { namespace: 'legacy-compatible:desktop' } },
      {
        createStorageOwner: ({ variant, canWrite }) => new LegacyCompatibleStorageOwner(variant, canWrite, environment),
        subscribeShutdown: () => () => {},
      },
    );
    const settings = observable({ volumeAudio: 0 });
    sdk.lifecycle.onStart(() => sdk.storage?.bindSnapshot('appSettings', () => ({ ...settings })));
    expect(await sdk.start()).toEqual({ status: 'started' });
    runInAction(() => Object.assign(settings, { volumeAudio }));
    return sdk.shutdown('user-close');
  }

  expect(await runApplication(20)).toMatchObject({ status: 'completed', unsavedData: false });
  expect(storage.getItem('14:appSettingsStore')).toBe('{"volumeAudio":20}');
  storage.capacity = 0;
  expect(await runApplication(30)).toMatchObject({ status: 'failed', unsavedData: true });
});
