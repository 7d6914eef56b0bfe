/*
 * Starts a test page on stored data that mixes sound and broken entries, then reads from the root
 * store which of them were kept.
 */
import { expect, test } from 'vitest';

import { IN_WORKSPACE, practiceProfile, startTestPage, storeProfiles } from '../testing';

test('the page starts on damaged settings, with the profiles and calls that are whole', async () => {
  // A complete call record. Entry 1 below is built from it, while entry 2 has just an id.
  const call = { serverUrl: 'conf.example', serverIp: '192.0.2.1', startTime: 1 };
  const { root } = await startTestPage({
    stored(server) {
      // Built as a sound store first, so the added entry is the one thing wrong with the profiles.
      const { userConnectionSettingsStore } = storeProfiles('Anna', practiceProfile(server));
      const { _items: profiles } = userConnectionSettingsStore.connectionProfiles;
      return {
        ...IN_WORKSPACE,
        userConnectionSettingsStore: {
          ...userConnectionSettingsStore,
          connectionProfiles: { _items: { ...profiles, broken: { uuid: 'broken' } } },
        },
        dailerDataStore: {
          addressBook: {},
          contacts: {},
          callHistory: { _items: { 1: { ...call, id: '1' }, 2: { id: '2' } } },
        },
        notificationsStore: 'none',
        hardwareNotification: [],
      };
    },
  });
  // The broken profile has a uuid and nothing else. It has to be gone altogether, not filled up
  // with defaults.
  expect(root.connectionSettingsStore.getConnectionProfiles().map(({ profileName }) => profileName)).toEqual(['guest']);
  expect(root.callHistoryStore.items.map(({ id }) => id)).toEqual(['1']);
});
