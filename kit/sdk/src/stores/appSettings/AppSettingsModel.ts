/*
 * Describes the application's settings as a MobX State Tree model, with the fields and derived
 * views in a base model and the actions added on top. Volume and mute are kept in step by
 * `setVolumeAudio`, through which the other audio actions go. These come in several blocks because
 * each calls actions of an earlier block through `self`: first setting and saving a volume, then
 * muting, then disabling the sound altogether.
 */
import { resolveSetter } from '@pelora/framework';
import type { MessageDescriptor } from '@pelora/translations';
import { mapToSemanticVersion } from '@pelora/utils';
import { getSnapshot, typecheck, types, type Instance } from 'mobx-state-tree';

import { AppMode, AutoPictureInPictureMode, DEFAULT_THEME_MODE, ThemeMode } from '../../preferences/appSettings';

const MIN_VOLUME_AUDIO = 0;
const MAX_VOLUME_AUDIO = 100;
/**
 * 130 becomes 100 and -5 becomes 0, while 40.5 stays as it is and NaN stays NaN: this limits the
 * range but doesn't round.
 */
const clampVolumeAudio = (volume: number) => Math.min(Math.max(volume, MIN_VOLUME_AUDIO), MAX_VOLUME_AUDIO);

/**
 * Accepts just what clamping leaves alone, which for integers means 0 to 100 with both ends
 * included.
 */
const Volume = types.refinement('Volume', types.integer, (volume) => volume === clampVolumeAudio(volume));

/** A shortcut as the settings list it. */
export type Hotkey = { readonly id: string; readonly name: string; readonly description: MessageDescriptor };

/** The settings without the ways to change them. Storage keeps most of them, and drops the rest. */
const AppSettingsBase = types
  .model('AppSettings', {
    themeMode: types.optional(types.enumeration(Object.values(ThemeMode)), DEFAULT_THEME_MODE),
    isAutoRun: false,
    isSkippedPrompt: false,
    isMutedAudio: false,
    isMinimizeOnClose: true,
    volumeAudio: types.optional(Volume, MAX_VOLUME_AUDIO),
    /** The last volume that could be heard. */
    volumeAudioSaved: types.optional(Volume, MAX_VOLUME_AUDIO),
    isDisabledAudio: false,
    isEnabledRemoteControlCamera: false,
    isEnabledRemoteControlMicrophone: true,
    mode: types.optional(types.enumeration(Object.values(AppMode)), AppMode.INITIAL_SETUP),
    isMoveContentVideoToFullPosition: false,
    isAutoAnswer: false,
    /** These two count only while calls are answered automatically. */
    _isAutoFullscreenMode: false,
    _isAutoMute: true,
    isOptimizedResolution: true,
    hotkeys: types.frozen<readonly Hotkey[]>([]),
    isAutoOpenChat: false,
    isAutoOpenParticipants: false,
    widthAside: types.maybe(types.finite),
    heightWhiteboard: types.maybe(types.finite),
    appVersion: types.maybe(types.string),
    appVersionPrev: types.maybe(types.string),
    watermarkVideo: types.maybe(types.string),
    isSecondCamMirrored: true,
    isPlayRingtoneOnIncomingCall: true,
    isAlwaysOnTopInCall: false,
    pictureInPictureMode: types.optional(
      types.enumeration(Object.values(AutoPictureInPictureMode)),
      AutoPictureInPictureMode.PRESENTER,
    ),
  })
  .volatile((self) => ({
    /** Whether the sound was off before it was disabled. */
    isMutedAudioSaved: self.isMutedAudio,
    isEnabledOptimizationResolution: false,
  }))
  .views((self) => ({
    canSetThemeMode: (mode: ThemeMode) => Object.values(ThemeMode).includes(mode),
    hasActiveAutorun: () => self.isAutoRun,
    get isDeepLinkMode() {
      return self.mode === AppMode.DEEP_LINK;
    },
    get isInitialSetupMode() {
      return self.mode === AppMode.INITIAL_SETUP;
    },
    get isWorkspaceMode() {
      return self.mode === AppMode.WORKSPACE;
    },
    get isOnlineMode() {
      return self.mode === AppMode.ONLINE;
    },
    get isCompactMode() {
      return self.mode === AppMode.COMPACT;
    },
    get isSuperCompactMode() {
      return self.mode === AppMode.SUPER_COMPACT;
    },
    get isCompactOrSuperCompactMode(): boolean {
      // Goes through `this`, because the type of `self` doesn't yet have the views of the block
      // being defined.
      return this.isCompactMode || this.isSuperCompactMode;
    },
    get isAutoMute() {
      // The stored choice survives while automatic answering is off. With the defaults
      // `_isAutoMute` is true, yet this gives false until `isAutoAnswer` is set.
      return self.isAutoAnswer && self._isAutoMute;
    },
    get isAutoFullscreenMode() {
      return self.isAutoAnswer && self._isAutoFullscreenMode;
    },
    get appVersionFromSemantic() {
      return mapToSemanticVersion(self.appVersionPrev ?? '');
    },
    get appVersionToSemantic() {
      return mapToSemanticVersion(self.appVersion ?? '');
    },
    get isMinimalVolumeAudio() {
      return self.volumeAudio === MIN_VOLUME_AUDIO;
    },
    // Contains the model's fields only: volatile state and views aren't part of a snapshot.
    getSnapshot: () => getSnapshot(self),
  }));

export const AppSettingsModel = AppSettingsBase.actions((self) => {
  const set = resolveSetter(self);
  // Returns an action bound to one mode, so the setters made from it take no argument.
  const setMode = (mode: AppMode) => () => {
    self.mode = mode;
  };
  return {
    setThemeMode: set('themeMode'),
    setIsEnabledOptimizationResolution: set('isEnabledOptimizationResolution'),
    toggleOptimizationResolution() {
      // This flag is volatile: it begins as false in each new instance and never reaches a
      // snapshot, unlike `isOptimizedResolution`.
      self.isEnabledOptimizationResolution = !self.isEnabledOptimizationResolution;
    },
    resetEnabledOptimizationResolution() {
      self.isEnabledOptimizationResolution = false;
    },
    setWatermarkVideo: (text: string) => {
      self.watermarkVideo = text;
    },
    resetWatermarkVideo() {
      self.watermarkVideo = undefined;
    },
    setIsAutoOpenChat: set('isAutoOpenChat'),
    setIsAutoOpenParticipants: set('isAutoOpenParticipants'),
    skipPrompt() {
      self.isSkippedPrompt = true;
    },
    enableAutoRun() {
      self.isAutoRun = true;
    },
    disableAutoRun() {
      self.isAutoRun = false;
    },
    setDeepLinkMode: setMode(AppMode.DEEP_LINK),
    setInitialSetupMode: setMode(AppMode.INITIAL_SETUP),
    setWorkspaceMode: setMode(AppMode.WORKSPACE),
    setOnlineMode: setMode(AppMode.ONLINE),
    setCompactMode: setMode(AppMode.COMPACT),
    setSuperCompactMode: setMode(AppMode.SUPER_COMPACT),
    setIsMinimizeOnClose: set('isMinimizeOnClose'),
    setIsMoveContentVideoToFullPosition: set('isMoveContentVideoToFullPosition'),
    setIsAutoAnswer: set('isAutoAnswer'),
    setIsAutoMute: set('_isAutoMute'),
    setIsAutoFullscreenMode: set('_isAutoFullscreenMode'),
    setIsOptimizedResolution: set('isOptimizedResolution'),
    setWidthAside: set('widthAside'),
    setHeightWhiteboard: set('heightWhiteboard'),
    setIsEnabledRemoteControlCamera: set('isEnabledRemoteControlCamera'),
    setIsEnabledRemoteControlMicrophone: set('isEnabledRemoteControlMicrophone'),
    setIsSecondCamMirrored: set('isSecondCamMirrored'),
    setIsPlayRingtoneOnIncomingCall: set('isPlayRingtoneOnIncomingCall'),
    setIsAlwaysOnTopInCall: set('isAlwaysOnTopInCall'),
    setPictureInPictureMode: set('pictureInPictureMode'),
  };
})
  .actions((self) => ({
    setVolumeAudio(volume: number) {
      // Out of range is corrected, but a fraction or NaN gets through and is refused by the check
      // that follows, before anything has changed.
      const clamped = clampVolumeAudio(volume);
      // The built client wouldn't refuse a wrong one but take the default, which is the loudest.
      typecheck(Volume, clamped);
      self.volumeAudio = clamped;
      // Has to come after the assignment, as the view reads the new volume. A volume of 0 mutes
      // and any other unmutes, so the two fields can't drift apart here.
      self.isMutedAudio = self.isMinimalVolumeAudio;
    },
    saveVolumeAudio() {
      // Silence is never saved. After a volume of 40, muting saves 40 and sets 0; muting once more
      // saves nothing, and unmuting still brings back 40.
      if (!self.isMinimalVolumeAudio) self.volumeAudioSaved = self.volumeAudio;
    },
  }))
  .actions((self) => ({
    setAndSaveVolumeAudio(volume: number) {
      self.setVolumeAudio(volume);
      // Saves the volume as stored, after clamping: 130 is saved as 100, and 0 leaves the earlier
      // saved volume in place.
      self.saveVolumeAudio();
    },
    muteAudio() {
      // Must come first, since the next line overwrites the volume with 0.
      self.saveVolumeAudio();
      self.setVolumeAudio(MIN_VOLUME_AUDIO);
    },
    unmuteAudio() {
      // Gives the default of 100 when no volume has been saved yet. Setting an audible volume also
      // clears `isMutedAudio`.
      self.setVolumeAudio(self.volumeAudioSaved);
    },
  }))
  .actions((self) => ({
    disableAudio() {
      // Read before `muteAudio`, which sets `isMutedAudio` to true and would hide how things
      // stood.
      self.isMutedAudioSaved = self.isMutedAudio;
      self.muteAudio();
      self.isDisabledAudio = true;
    },
    enableAudio() {
      // Restores what was there before. Sound at 40 went to 0 when it was disabled and returns to
      // 40 here; sound that was muted already stays at 0.
      if (!self.isMutedAudioSaved) self.unmuteAudio();
      self.isDisabledAudio = false;
    },
  }));

export interface AppSettings extends Instance<typeof AppSettingsModel> {}
/**
 * For code that only reads: it has the fields and views but none of the actions, which
 * `AppSettingsModel` alone adds.
 */
export interface AppSettingsData extends Instance<typeof AppSettingsBase> {}
