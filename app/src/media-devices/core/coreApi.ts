/*
 * Declares what the media devices store needs from its surroundings: image storages, the page's
 * lifecycle, screen capture, saved device preferences, and handlers and messages for failures. It
 * holds types alone, so nothing here runs.
 */
import type { CaptureErrorProcessor } from '@pelora/requester-mediastream';
import type { MediaDevicesPreferences } from '@pelora/sdk';

import type { ScreenShareRequester } from '../contracts';
import type { ImageStorage } from '../images/BackgroundImageStorage';
import type { SystemDeviceNotifications, VideoProcessingNotifications } from './notifications';

export type LifecycleState = { isSuspended: boolean; isVisible: boolean };
export type ApplicationLifecycle = {
  getState(): LifecycleState;
  /**
   * Returns the function that ends the subscription, so a subscriber has to keep it.
   */
  subscribe(listener: (state: LifecycleState) => void): () => void;
};

/** All that the store asks of the rest of the page. */
export type MediaDevicesCoreApi = {
  avatarStorage: ImageStorage;
  videoBackgroundStorage: ImageStorage;
  applicationLifecycle: ApplicationLifecycle;
  /** Is told once, when there is a picture to call with. */
  desktopReadiness?: { notifyReadyToInteract(): void };
  screenShare: ScreenShareRequester;
  /**
   * `read` may give undefined, so a reader must manage without a saved record.
   */
  systemDevicesPreferences: {
    read(): MediaDevicesPreferences | undefined;
    write(record: MediaDevicesPreferences): void;
  };
  audioTrackRequestFailures: CaptureErrorProcessor;
  videoTrackRequestFailures: CaptureErrorProcessor;
  systemDeviceNotifications: SystemDeviceNotifications;
  videoProcessingNotifications: VideoProcessingNotifications;
};
