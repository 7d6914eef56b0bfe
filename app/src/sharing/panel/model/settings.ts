/*
 * Holds the simple settings of the share panel as small models: its display mode, the environment,
 * the fullscreen flag on a Mac and the user's choices for a share. Each has defaults for all its
 * fields, which lets the parent create it from an empty object. Values change through the models'
 * actions, and other parts read them through the views.
 */
import { types } from 'mobx-state-tree';

import type { ShareDestination } from '../../../media-devices';
import type { ShareContentHint, ShareDisplayMode, SourcePresentationType } from './values';

/**
 * One field holds the mode, so the panel and the modal can never be shown at the same time.
 */
export const DisplayMode = types
  .model('DisplayMode', { mode: types.frozen<ShareDisplayMode>('hidden') })
  .views((self) => ({
    hasPanel: () => self.mode === 'panel',
    hasModal: () => self.mode === 'modal',
    hasActiveContent: () => self.mode !== 'hidden',
  }))
  .actions((self) => ({
    // The void operator discards the assigned value, so the action returns nothing to its caller;
    // the other short setters do the same.
    hide: () => void (self.mode = 'hidden'),
    showPanel: () => void (self.mode = 'panel'),
    showModal: () => void (self.mode = 'modal'),
  }));

/**
 * Both flags are false until syncEnvironment runs, so audio capture counts as unsupported before
 * that.
 */
export const Environment = types
  .model('Environment', { isMacOS: false, isSupportedAudioCapture: false })
  .views((self) => ({
    hasMacOS: () => self.isMacOS,
    hasSupportedAudioCapture: () => self.isSupportedAudioCapture,
    hasNotSupportedAudioCapture: () => !self.isSupportedAudioCapture,
  }))
  .actions((self) => ({
    syncEnvironment(environment: { isMacOS: boolean; isSupportedAudioCapture: boolean }) {
      // Both flags change within one action, so observers never see a new one beside an old one.
      Object.assign(self, environment);
    },
  }));

export const FullscreenMode = types
  .model('FullscreenMode', { isFullScreenModeOnMac: false })
  .views((self) => ({ hasFullScreenModeOnMac: () => self.isFullScreenModeOnMac }))
  .actions((self) => ({
    setFullScreenModeOnMac: (isFullScreen: boolean) => void (self.isFullScreenModeOnMac = isFullScreen),
    resetFullScreenModeOnMac: () => void (self.isFullScreenModeOnMac = false),
  }));

export const ShareSettings = types
  .model('ShareSettings', {
    isCaptureAudioEnabled: false,
    isSendAsMainVideoEnabled: false,
    selectedContentHint: types.frozen<ShareContentHint>('detail'),
  })
  .views((self) => ({
    // Derived from the toggle and not stored: from the default 'presentation', one toggle gives
    // 'user-video' and a second one leads back.
    get destination(): ShareDestination {
      return self.isSendAsMainVideoEnabled ? 'user-video' : 'presentation';
    },
    // For 'video' the answer is true even with capture audio off; any other type follows the
    // setting.
    shouldCaptureAudio: (type: SourcePresentationType) => type === 'video' || self.isCaptureAudioEnabled,
  }))
  .actions((self) => ({
    setCaptureAudioEnabled: (isEnabled: boolean) => void (self.isCaptureAudioEnabled = isEnabled),
    setContentHint: (hint: ShareContentHint) => void (self.selectedContentHint = hint),
    // Must name the same hint as the model's default, or a reset would differ from a fresh start.
    resetContentHint: () => void (self.selectedContentHint = 'detail'),
    toggleSendAsMainVideo: () => void (self.isSendAsMainVideoEnabled = !self.isSendAsMainVideoEnabled),
  }));
