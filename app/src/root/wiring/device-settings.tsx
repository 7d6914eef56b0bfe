/*
 * Supplies the panels and small controls for devices, volume, audio channels and interpreting.
 * Each view comes from one late module through bindLate, which fixes the stores and commands it
 * works on and leaves the remaining properties to the slot that shows it. Some views are complete
 * panels, others become the content of a common aside frame, and two functions return whole sets
 * of slots for the call screen.
 */
import { messagesDescriptors } from '@pelora/translations';
import type { ComponentType } from 'react';

import { ringtoneUrl } from '../../calls';
import type { ConnectionKind } from '../../connection';
import type { DeviceControlSlots, InterpreterBarSlots } from '../../in-call';
import { createAsideContentObserver, createLateView } from '../../shared';
import type { Needs } from '../parts';

type AppVolume = 'appSettingsState' | 'appSettingsCommands';

/**
 * Imported on demand and cached by the module system, so the many views bound below share a single
 * module.
 */
const load = () => import('../../device-settings/late');
type Views = Awaited<ReturnType<typeof load>>;

/** One of the folder's views, given `fixed` before the properties of its slot. */
function bindLate<Fixed extends object, Props extends object = object>(
  pick: (views: Views) => ComponentType<NoInfer<Fixed & Props>>,
  fixed: Fixed,
): ComponentType<Props> {
  // Fixed is inferred from the object passed in and not from the view, because NoInfer blocks the
  // second source. Binding { store } to a view that also needs a property its slot does not give
  // is therefore a type error, instead of quietly widening Fixed.
  return createLateView<Props>(async () => {
    const View = pick(await load());
    // The properties of the slot come last and win over a fixed one of the same name.
    return (props) => <View {...fixed} {...props} />;
  });
}

export function createAudioSettingsPanel(parts: Needs<'mediaDevicesStore' | 'navigation' | AppVolume>): ComponentType {
  const { mediaDevicesStore: store, appSettingsState, appSettingsCommands, navigation } = parts;
  // The test sound is the ringtone of the calls feature. Closing leads back to the device
  // settings, not to the home view.
  return bindLate((views) => views.SettingsDevicesAudioAsideContent, {
    store,
    appSettingsState,
    appSettingsCommands,
    testSoundUrl: ringtoneUrl,
    onClose: navigation.toSettingsDevices,
  });
}

export function createVideoSettingsPanel(
  parts: Needs<'mediaDevicesStore' | 'navigation' | 'appState' | 'actionsOrchestrator'>,
): ComponentType {
  const { componentsManager } = parts.appState;
  // The four availability flags are computed once, when the panel is created, and stay fixed in
  // it. The store is passed as an object, so its later changes remain visible to the view.
  return bindLate((views) => views.SettingsDevicesVideoAsideContent, {
    store: parts.mediaDevicesStore,
    actionsOrchestrator: parts.actionsOrchestrator,
    isAvailablePTZ: componentsManager.hasAvailablePTZ(),
    isBlurBackgroundMode: componentsManager.hasAvailableBlurBackgroundMode(),
    isReplaceBackgroundImageMode: componentsManager.hasAvailableReplaceBackgroundImageMode(),
    isReplaceBackgroundVideoMode: componentsManager.hasAvailableReplaceBackgroundVideoMode(),
    onClose: parts.navigation.toSettingsDevices,
  });
}

export function createDeviceControls({
  mediaDevicesStore: store,
  appSettingsState,
  appSettingsCommands,
}: Needs<'mediaDevicesStore' | AppVolume>): DeviceControlSlots {
  // The keys are the slots that the call screen expects. The device views share one store, while
  // the output volume works on the application settings and their commands.
  return {
    AudioInputDevicesList: bindLate((views) => views.AudioInputDevicesList, { store }),
    AudioOutputDevicesList: bindLate((views) => views.AudioOutputDevicesList, { store }),
    VideoDevicesList: bindLate((views) => views.VideoDevicesList, { store }),
    UserAudioInputLevel: bindLate((views) => views.UserAudioInputLevel, { store }),
    VolumeAudioOutput: bindLate((views) => views.VolumeAudioOutput, { appSettingsState, appSettingsCommands }),
    BlurBackgroundMode: bindLate((views) => views.BlurBackgroundMode, { store }),
    ReplaceBackgroundImageModeFast: bindLate((views) => views.ReplaceBackgroundImageModeFast, { store }),
    ReplaceBackgroundVideoModeFast: bindLate((views) => views.ReplaceBackgroundVideoModeFast, { store }),
  };
}

export function createChannelSettingsPanel({
  profileStore,
  actionsOrchestrator,
  navigation,
}: Needs<'profileStore' | 'actionsOrchestrator' | 'navigation'>): ComponentType {
  // The frame and its title need no late import; only the content waits for it. Closing leads
  // home.
  return createAsideContentObserver({
    title: messagesDescriptors.audioChannelsSettings,
    isIndentationContainer: false,
    Content: bindLate((views) => views.InterpreterChannelsSettings, { profileStore, actionsOrchestrator }),
    onClickClose: navigation.toHome,
  });
}

export function createInterpreterPanel(
  parts: Needs<'mediaDevicesStore' | 'profileStore' | 'navigation' | AppVolume>,
): ComponentType {
  const { mediaDevicesStore: store, profileStore, appSettingsState, appSettingsCommands } = parts;
  // Framed like the channel settings, but the content also gets the devices and the volume, since
  // an interpreter sets these in the same place.
  return createAsideContentObserver({
    title: messagesDescriptors.interpreterSettings,
    isIndentationContainer: false,
    Content: bindLate((views) => views.InterpreterSettings, {
      store,
      profileStore,
      appSettingsState,
      appSettingsCommands,
    }),
    onClickClose: parts.navigation.toHome,
  });
}

export function createAudioChannelSettings(
  parts: Needs<'profileStore' | 'userConnectionStateStore' | 'sessionConnectionStateStore'>,
  kind: ConnectionKind,
): ComponentType {
  // Any kind other than 'user' gets the session connection. Both stores have to exist beforehand,
  // whichever is chosen.
  const connection = kind === 'user' ? parts.userConnectionStateStore : parts.sessionConnectionStateStore;
  return bindLate((views) => views.ChannelsSettingsAction, { profileStore: parts.profileStore, connection });
}

export function createInterpreterControls({
  mediaDevicesStore: store,
  profileStore,
  navigation,
  actionsOrchestrator,
}: Needs<'mediaDevicesStore' | 'profileStore' | 'navigation' | 'actionsOrchestrator'>): InterpreterBarSlots {
  // Some slots and views have different names, so they are paired by hand: HoldToMuteButton shows
  // InterpreterMuteHold. The two action slots change the profile through the orchestrator and get
  // no device store.
  return {
    InterpreterInfo: bindLate((views) => views.AsideInfoInterpreter, { store, profileStore, navigation }),
    InputChannelActions: bindLate((views) => views.InputChannelActions, { profileStore, actionsOrchestrator }),
    TranslationDirectionActions: bindLate((views) => views.TranslationDirectionsActions, {
      profileStore,
      actionsOrchestrator,
    }),
    HoldToMuteButton: bindLate((views) => views.InterpreterMuteHold, { store }),
  };
}
