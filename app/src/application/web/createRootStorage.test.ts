/*
 * Checks what `createRootStorage` hands on when the root makes another server's profile the
 * current one. Records go in with a list of profiles and must come out in the flat form, without
 * that server's login.
 */
import type { PreferencesStorage } from '@pelora/sdk';
import { expect, test, vi } from 'vitest';

import { createRootStorage } from './createRootStorage';

test("only a login for the page's own server is kept", () => {
  const write = vi.fn<PreferencesStorage['write']>();
  const storage = createRootStorage({ write } as unknown as PreferencesStorage, {
    connectionSettings: { isRegisteredUser: true, enteredName: 'anna' },
    serverAddress: 'own.example',
    anonymousName: 'Anonymous',
    availableAuthForm: true,
  });
  const own = storage.read('connectionSettings');
  const other = {
    uuid: 'b',
    profileName: 'B',
    sipServerUrl: 'other.example',
    isRegisteredUser: true,
    enteredName: 'ben',
    enteredPassword: 'secret',
  };
  // First the page's own profile stands beside b and is found although it isn't current, so anna
  // stays. Then b is alone, and no login is left.
  for (const kept of [own?.connectionProfiles?._items, {}]) {
    storage.write('connectionSettings', {
      ...own,
      currentConnectionProfile: 'b',
      connectionProfiles: { _items: { ...kept, b: other } },
    });
  }
  // Stays in memory, so it adds no third call.
  storage.write('dailerData', {});
  expect(write.mock.calls.map(([, value]) => value)).toEqual([
    { isRegisteredUser: true, enteredName: 'anna' },
    { isRegisteredUser: false },
  ]);
});
