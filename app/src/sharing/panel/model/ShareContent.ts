/*
 * Joins the parts of the share panel into one state tree and answers the questions that need more
 * than one of them. Each part may be left out at creation and then starts from its own defaults.
 * The views build on each other: activity comes first, then activity on the desktop tab, then what
 * depends on that tab.
 */
import { type Instance, types } from 'mobx-state-tree';

import { DisplayMode, Environment, FullscreenMode, ShareSettings } from './settings';
import { ShareSession } from './ShareSession';
import { ScreenSource, SourceNavigation, VideoSourceWithProgress } from './sources';
import type { ShareContentHint } from './values';

export const ShareContent = types
  .model('ShareContent', {
    displayMode: types.optional(DisplayMode, {}),
    environment: types.optional(Environment, {}),
    fullscreenMode: types.optional(FullscreenMode, {}),
    screenSource: types.optional(ScreenSource, {}),
    shareSession: types.optional(ShareSession, {}),
    shareSettings: types.optional(ShareSettings, {}),
    sourceNavigation: types.optional(SourceNavigation, {}),
    videoSource: types.optional(VideoSourceWithProgress, {}),
  })
  .views((self) => {
    // A hidden panel still counts as active while a share is starting or running.
    const hasActiveContent = () => self.displayMode.hasActiveContent() || self.shareSession.isSessionActive;
    const hasActiveDesktopSources = () => hasActiveContent() && self.sourceNavigation.hasDesktopSourceTab();
    return {
      hasActiveContent,
      hasActiveDesktopSources,
      hasNotActiveContent: () => !hasActiveContent(),
      hasActiveContentOnMac: () => self.environment.hasMacOS() && hasActiveContent(),
      canToggleVideoPanel: () => self.shareSession.hasSharingVideo() && !self.displayMode.hasModal(),
      // Gives undefined when the panel is inactive or another tab is open, so the source state is
      // exposed only while desktop sources matter.
      getDesktopCaptureSourceState: () => (hasActiveDesktopSources() ? self.screenSource.getSourceState() : undefined),
      // All three conditions must hold: with capture audio on but the video tab open, the answer
      // is false.
      hasRequiredConferenceAudioMute: () =>
        self.environment.hasSupportedAudioCapture() &&
        hasActiveDesktopSources() &&
        self.shareSettings.isCaptureAudioEnabled,
      // A video overrides the chosen hint without erasing it, so with 'detail' selected the hint
      // is 'motion' for a video and 'detail' again for a window.
      getContentHint: (): ShareContentHint =>
        self.shareSession.isVideoSource ? 'motion' : self.shareSettings.selectedContentHint,
    };
  })
  .actions((self) => ({
    // The machine has no transition for a reset in NO_SOURCE, so this brings the child to life
    // without changing its state.
    afterCreate() {
      // A child comes alive at its first reading, and the machine must not start inside a computed value.
      self.shareSession.reset();
    },
  }));

export type ShareContentInstance = Instance<typeof ShareContent>;
