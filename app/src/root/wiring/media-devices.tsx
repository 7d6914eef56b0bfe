/*
 * Chooses how the screen is captured, builds the media devices store and the hardware notification
 * store, and connects the latter to the shell's serial ports. The capture requester has to exist
 * before the devices store, which takes it as a part, and the notification store before its
 * connection. Both stores are built through `constructOwned` and start from preferences in
 * `storage`. What the devices need from the rest of the application reaches them as callbacks,
 * which read the current state when they are called.
 */
import { watchReaction } from '@pelora/framework';

import {
  backgroundVideoCatalog,
  createHardwareNotificationStore,
  createMediaDevicesFromCore,
  DesktopCaptureRequester,
  type ApplicationLifecycle,
  type HardwareNotificationStore,
  type MediaDevices,
  type ScreenShareRequester,
} from '../../media-devices';
import { DisplayMediaRequester } from '../../sharing';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    /** One for the whole page, so that a new capture cancels a pending one, whoever asked for that. */
    screenShare: ScreenShareRequester;
    mediaDevicesStore: MediaDevices;
    hardwareNotification: HardwareNotificationStore;
  }
}

export function createCaptureRequesters({ shellApi }: Needs<'shellApi'>): Needs<'screenShare'> {
  // Callers see just the `ScreenShareRequester` type, so the choice made here for a mocked shell
  // does not reach them.
  return { screenShare: shellApi.isMocked ? new DisplayMediaRequester() : new DesktopCaptureRequester() };
}

/** To the devices, an application that is paused or ending is as good as asleep. */
function createLifecycle({ applicationPage, appState }: Needs<'applicationPage' | 'appState'>): ApplicationLifecycle {
  const { root } = applicationPage;
  // One true flag of the three is enough: with the application awake and the page awake, a held
  // root still gives `isSuspended: true`. Visibility comes from `appState` alone.
  const getState = () => ({
    isSuspended: appState.isSuspended || applicationPage.state.isSuspended || root.getLifecycleState().isHeld,
    isVisible: appState.isVisible,
  });
  return {
    getState,
    subscribe(listener) {
      // `getState` builds a new object at each call, so a comparison by identity would report a
      // change every time. The shallow one compares the two flags.
      const stopWatching = watchReaction(getState, (state) => listener(state), { compare: 'shallow' });
      // This path skips the comparison, so the listener can be told the same state twice in a row
      // and has to tolerate that.
      const unsubscribe = root.subscribeLifecycle(() => listener(getState()));
      return () => {
        stopWatching();
        unsubscribe();
      };
    },
  };
}

export function createMediaDevicesStore(
  parts: Needs<
    | 'applicationPage'
    | 'appState'
    | 'constructOwned'
    | 'navigation'
    | 'notificator'
    | 'screenShare'
    | 'shellApi'
    | 'storage'
  >,
): Needs<'mediaDevicesStore'> {
  const { navigation, notificator, screenShare, shellApi, storage } = parts;
  /** Not for whoever has come to choose a device: its list tries again what has failed, and would lead them away. */
  const offer = (openSettings: () => void) => () => {
    // Asked when the failure happens, not when `offer` is called, since the user may open or leave
    // the settings in between.
    if (!navigation.hasActiveSettingsDevices()) openSettings();
  };
  const mediaDevicesStore: MediaDevices = parts.constructOwned(() =>
    createMediaDevicesFromCore({
      notificator,
      screenShare,
      initialState: { videoBackgroundSources: backgroundVideoCatalog },
      applicationLifecycle: createLifecycle(parts),
      desktopReadiness: { notifyReadyToInteract: () => shellApi.sendReadyToInteract() },
      systemDevicesPreferences: {
        // Reading and writing share one key, so a record that is written has to be one that a
        // later read can take.
        read: () => storage.read('mediaDevicesPreferences'),
        write: (record) => storage.write('mediaDevicesPreferences', record),
      },
      shouldNotifyDeviceChanges: true,
      onFailedDueCamera: offer(navigation.toSettingsVideoAside),
      onFailedDueMic: offer(navigation.toSettingsAudioAside),
      onFailedDueUnknownReason: offer(navigation.toSettingsDevices),
      // Refers to the constant that is still being assigned. This works as long as the core calls
      // it after construction; a call during construction would throw.
      hasShowScreenShareError: () => mediaDevicesStore.state.systemDevices.getVideoSource() === 'screenDemonstration',
    }),
  );
  return { mediaDevicesStore };
}

export function createHardwareNotification({
  constructOwned,
  storage,
}: Needs<'constructOwned' | 'storage'>): Needs<'hardwareNotification'> {
  // The store starts from the stored preferences, and the snapshot is bound under the same key, so
  // `getPreferences` must give the shape that the factory accepts.
  const hardwareNotification = constructOwned(
    () => createHardwareNotificationStore(storage.read('hardwareNotification')),
    (store) => storage.bindSnapshot('hardwareNotification', () => store.getPreferences()),
  );
  return { hardwareNotification };
}

export function connectSerialPowerSignal({
  effect,
  hardwareNotification,
  hasCallInProgress,
  shellApi,
}: Needs<'effect' | 'hardwareNotification' | 'hasCallInProgress' | 'shellApi'>): void {
  // The arrow passes on what `connect` returns. With braces and no `return`, `effect` would
  // receive nothing from it.
  effect(() =>
    hardwareNotification.connect({
      hasCallInProgress,
      getSerialPorts: () => shellApi.getSerialPorts(),
      onChangeSerialPorts: (callback) => shellApi.onChangeSerialPorts(callback),
      sendPowerOnToSerialPort: (port) => shellApi.sendPowerOnToSerialPort(port),
      sendPowerOffToSerialPort: () => shellApi.sendPowerOffToSerialPort(),
    }),
  );
}
