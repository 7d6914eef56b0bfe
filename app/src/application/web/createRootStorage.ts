import type { PreferenceId, Preferences, PreferencesStorage, StoredConnectionSettings } from '@pelora/sdk';
import { observable, runInAction, type IObservableValue } from 'mobx';

const PROFILE_ID = 'own-server';

interface Options {
  /** The web page's own, flat form: as stored, with what the address says. */
  connectionSettings: StoredConnectionSettings;
  serverAddress: string;
  anonymousName: string;
  availableAuthForm: boolean;
}

function toProfiles({ connectionSettings, serverAddress, anonymousName }: Options): StoredConnectionSettings {
  const { displayName, isRegisteredUser = false, enteredName, enteredPassword } = connectionSettings;
  const profile = {
    uuid: PROFILE_ID,
    profileName: serverAddress,
    sipServerUrl: serverAddress,
    isRegisteredUser,
    enteredName,
    enteredPassword,
  };
  return {
    displayName: displayName || anonymousName,
    currentConnectionProfile: PROFILE_ID,
    connectionProfiles: { _items: { [PROFILE_ID]: profile } },
  };
}

/** A login for another server must not come back as one for this. */
function toFlatForm(
  { displayName, currentConnectionProfile, connectionProfiles }: StoredConnectionSettings,
  options: Options,
): StoredConnectionSettings {
  const own = Object.values(connectionProfiles?._items ?? {}).filter(
    ({ sipServerUrl }) => sipServerUrl === options.serverAddress,
  );
  const profile = own.find(({ uuid }) => uuid === currentConnectionProfile) ?? own[0];
  return {
    conference: options.connectionSettings.conference,
    displayName: displayName === options.anonymousName ? undefined : displayName,
    isRegisteredUser: profile?.isRegisteredUser ?? false,
    enteredName: profile?.enteredName || undefined,
    enteredPassword: profile?.enteredPassword || undefined,
  };
}

/** Shows the root the records that it knows from the desktop. Those that the web has no place for last as long as the page. */
export function createRootStorage(storage: PreferencesStorage, options: Options): PreferencesStorage {
  const inMemory = new Map<PreferenceId, () => unknown>([
    ['dailerData', () => undefined],
    ['hardwareNotification', () => undefined],
  ]);
  const context = { availableAuthForm: options.availableAuthForm };
  const flatten = (value: unknown) => toFlatForm(value as StoredConnectionSettings, options);

  let devices: IObservableValue<unknown> | undefined;

  /**
   * Every tab writes its list of devices when it starts, and each has ids of its own for them. Written whole, two such
   * records would be a conflict that blocks one tab's storage; a bound one is merged field by field.
   */
  const writeDevices = (value: unknown) => {
    const box = devices ?? observable.box<unknown>(storage.read('mediaDevicesPreferences') ?? value, { deep: false });
    if (!devices) storage.bindSnapshot('mediaDevicesPreferences', () => box.get());
    devices = box;
    runInAction(() => box.set(value));
  };

  const read = (id: PreferenceId) => {
    if (id === 'mediaDevicesPreferences' && devices) return devices.get();
    if (id === 'connectionSettings') return toProfiles(options);
    return inMemory.has(id) ? inMemory.get(id)?.() : storage.read(id);
  };

  return {
    read: <Id extends PreferenceId>(id: Id) => read(id) as Preferences[Id] | undefined,
    readLegacy: storage.readLegacy,
    flush: storage.flush,
    write(id, value) {
      if (inMemory.has(id)) inMemory.set(id, () => value);
      else if (id === 'mediaDevicesPreferences') writeDevices(value);
      else storage.write(id, id === 'connectionSettings' ? flatten(value) : value, context);
    },
    bindSnapshot(id, readSnapshot) {
      if (!inMemory.has(id))
        return storage.bindSnapshot(
          id,
          id === 'connectionSettings' ? () => flatten(readSnapshot()) : readSnapshot,
          context,
        );
      inMemory.set(id, readSnapshot);
      return () => inMemory.set(id, () => undefined);
    },
    get state() {
      return storage.state;
    },
    get hasUnsavedChanges() {
      return storage.hasUnsavedChanges;
    },
  };
}
