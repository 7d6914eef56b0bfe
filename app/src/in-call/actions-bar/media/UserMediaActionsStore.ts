/*
 * Works out the state of the microphone and camera buttons from the device store and turns clicks
 * into mute and unmute actions. The getters compute afresh from the stores on each read, and only
 * `flags` is state of its own, changed through `set`. `start` ties those flags to effects:
 * microphone level, camera preview and the alert are each held while a condition is true. Its
 * caller has to call the returned function, or the reactions and what they hold stay alive.
 */
import { togglePredicateReaction } from '@pelora/framework';
import { observable, reaction, runInAction } from 'mobx';

import type { ConnectionKind } from '../../../connection';
import type { FooterProps } from '../../../layout';
import { CONNECTION_KINDS, getConnection, type InCallStores } from '../../stores';

export type ControlState = 'MUTED' | 'MUTED_BY_SERVER' | 'UNMUTED';

/**
 * The user's own mute wins over the server's: with both true the result is 'MUTED'. The toggles
 * unmute from 'MUTED' alone, so this order decides which action a click runs.
 */
function toControlState(isMuted: boolean, isMutedByServer: boolean): ControlState {
  if (isMuted) return 'MUTED';
  return isMutedByServer ? 'MUTED_BY_SERVER' : 'UNMUTED';
}

/** What the microphone and camera buttons show and do. Without `kind` they stand outside a call. */
export class UserMediaActionsStore {
  readonly flags = observable({
    isMutedHintEnabled: true,
    isMutedHintVisible: false,
    isOpenFastSettingsMic: false,
    isOpenFastSettingsCam: false,
  });

  constructor(
    private readonly stores: InCallStores,
    private readonly kind?: ConnectionKind,
  ) {}

  get #devices() {
    return this.stores.mediaDevicesStore.state.systemDevices;
  }

  /**
   * A fake microphone counts as muted and as unavailable at once, so its button is off and
   * disabled. Under server control a mute by the server isn't reported as such, and only the
   * user's own mute shows.
   */
  get mic() {
    const { isFakeMic, isMutedAudio, isMutedAudioByServer, isServerControl } = this.#devices.getUserMediaSettings();
    const isAvailable = !isFakeMic && this.#devices.getAudioInputSettings().isAvailable;
    return {
      state: toControlState(isFakeMic || isMutedAudio, !isServerControl && isMutedAudioByServer),
      isAvailable,
      isDisabled: !isAvailable || this.stores.hasBusyOutgoingCall(),
    };
  }

  get camera() {
    const settings = this.#devices.getUserMediaSettings();
    // Camera checks apply only while the source is 'cam'. With another source the button is
    // available even if no camera is plugged in, and an empty device list doesn't disable it.
    const isCameraSource = this.#devices.getVideoSource() === 'cam';
    const isAvailable = !isCameraSource || this.#devices.getVideoDeviceSettings().isAvailable;
    const areCamerasMissing = isCameraSource && this.#devices.getDevices().video.length === 0;
    return {
      state: toControlState(settings.isMutedVideo, !settings.isServerControl && settings.isMutedVideoByServer),
      isAvailable,
      isDisabled: !isAvailable || areCamerasMissing || this.stores.hasBusyOutgoingCall(),
      isBlocked: settings.isBlockedVideoByServer,
      isPermissionRequested: settings.isRequestedStatusPermission,
    };
  }

  get license() {
    // Without `kind` the license is read from the user connection.
    const { state } = getConnection(this.stores, this.kind ?? 'user');
    if (state.hasAudioOnlyCallType()) return 'AUDIO_ONLY_LICENSE';
    return state.hasAudioPlusContentCallType() ? 'AUDIO_PLUS_CONTENT_LICENSE' : undefined;
  }

  set(flags: Partial<UserMediaActionsStore['flags']>): void {
    runInAction(() => Object.assign(this.flags, flags));
  }

  toggleMic(): void {
    const { unmuteAudioFromClient, muteAudioFromUser } = this.stores.mediaDevicesStore.executableActions;
    (this.mic.state === 'MUTED' ? unmuteAudioFromClient : muteAudioFromUser).execute();
  }

  toggleCamera(): void {
    const { muteCamera, unmuteCamera } = this.stores.callMediaCoordinatorStore.executableActions;
    // Only unmuting is told about a connection. Outside a call `this.kind` is undefined, and so is
    // the argument.
    if (this.camera.state !== 'MUTED') muteCamera.execute();
    else unmuteCamera.execute(this.kind && { connection: getConnection(this.stores, this.kind) });
  }

  /** Listens for speech while muted, and holds the camera's preview while its menu is open. Returns the end of it. */
  start({ onShowAlert, onHideAlert }: Pick<FooterProps, 'onShowAlert' | 'onHideAlert'>): () => void {
    const { flags } = this;
    const actions = this.stores.mediaDevicesStore.executableActions;
    // One object for both calls, so that unsubscribing names the very listener that was
    // subscribed.
    const listener = {
      showNotification: () => this.set({ isMutedHintVisible: true }),
      hideNotification: () => this.set({ isMutedHintVisible: false }),
    };
    // The first reaction enables the hint again on each change into or out of 'MUTED', so
    // switching it off lasts no longer than the current muted spell.
    const ends = [
      reaction(
        () => this.mic.state === 'MUTED',
        () => this.set({ isMutedHintEnabled: true }),
      ),
      holdWhile(
        () => flags.isMutedHintEnabled && this.#hasReminderAvailable(),
        () => actions.subscribeMicrophoneLevel.execute(listener),
        () => actions.unsubscribeMicrophoneLevel.execute(listener),
      ),
      holdWhile(
        () => flags.isOpenFastSettingsCam && !this.stores.appSettingsState.isSuperCompactMode,
        () => actions.acquireVideoPreview.execute(this),
        () => actions.releaseVideoPreview.execute(this),
      ),
      holdWhile(() => flags.isMutedHintVisible, onShowAlert, onHideAlert),
    ];
    return () => ends.forEach((end) => end());
  }

  #hasReminderAvailable(): boolean {
    const { stores } = this;
    // One connection with an active call outside the waiting room is enough, whichever kind it is.
    const isInCall = CONNECTION_KINDS.map((kind) => getConnection(stores, kind).state).some(
      (state) => state.hasCallActive() && !state.hasPurgatoryRoom(),
    );
    return (
      isInCall &&
      !stores.appSettingsState.isSuperCompactMode &&
      this.#devices.getUserMediaSettings().isMutedAudio &&
      stores.notificationsStore.hasActiveGroup('GROUP_NOTIFICATIONS_MIC_IS_MUTED')
    );
  }
}

/** What is held when the returned function is called is released too. */
function holdWhile(condition: () => boolean, acquire: () => void, release: () => void): () => void {
  // Guards `release`: the predicate may be false from the start, and the returned function may run
  // when nothing is held. In both cases `letGo` does nothing.
  let isHeld = false;
  const hold = () => {
    isHeld = true;
    acquire();
  };
  const letGo = () => {
    if (isHeld) release();
    isHeld = false;
  };
  const stop = togglePredicateReaction(condition, hold, letGo, { fireImmediately: true });
  // Stops the reaction first, so that no change of the condition can acquire again after the last
  // release.
  return () => {
    stop();
    letGo();
  };
}
