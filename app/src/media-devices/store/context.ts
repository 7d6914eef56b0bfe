/*
 * Describes what the parts of the media devices store share: the state tree, what the host
 * application supplies, and the services by name. One context object carries all three, so a part
 * that needs another looks it up there by key and doesn't import an instance. Everything here is a
 * type and each import is type-only, so services can import the context while it refers to them
 * without a circular import at run time.
 */
import type { VideoProcessor } from '@pelora/video-processor';

import type { AvatarImagePreparationService } from '../avatar/AvatarImagePreparationService';
import type { VideoProcessingService } from '../background/VideoProcessingService';
import type { MediaDemandRegistry } from '../call-stream/MediaDemandRegistry';
import type { MediaStreamRequester } from '../call-stream/MediaStreamRequester';
import type { StubVideoTrackService } from '../call-stream/StubVideoTrackService';
import type { UserVideoTrackService } from '../camera/UserVideoTrackService';
import type { VideoPreviewService } from '../camera/VideoPreviewService';
import type { MediaDevicesCoreApi } from '../core/coreApi';
import type { DevicesUpdaterService } from '../devices/DevicesUpdaterService';
import type { HardwareInteractionService } from '../headset/HardwareInteractionService';
import type { HardwareSynchronizationService } from '../headset/HardwareSynchronizationService';
import type { MicrophoneLevelService } from '../microphone/MicrophoneLevelService';
import type { UserAudioService } from '../microphone/UserAudioService';
import type { UserAudioTrackService } from '../microphone/UserAudioTrackService';
import type { SystemDevicesPreferencesService } from '../preferences/SystemDevicesPreferencesService';
import type { SecondCameraPreparationService } from '../second-camera/SecondCameraPreparationService';
import type { SecondCameraStreamService } from '../second-camera/SecondCameraStreamService';
import type { AudioInputTestService } from '../sound-tests/AudioInputTestService';
import type { AudioOutputTestService } from '../sound-tests/AudioOutputTestService';
import type { MediaDevicesInstance } from './MediaDevicesModel';

/**
 * Only `coreApi` is required. The two behaviour options are single literals and not booleans, so
 * leaving one out is the only way to say that it is not wanted.
 */
export type MediaDevicesDependencies = {
  coreApi: MediaDevicesCoreApi;
  /** "keep-source": a screen that was the user's picture stays the chosen source when its capture ends. */
  screenShareVideoTrackEndedBehavior?: 'keep-source';
  /** "system-picker": the browser's own picker chooses the screen that is the user's picture. */
  screenShareVideoTrackRequestBehavior?: 'system-picker';
  /** False: no microphone or speaker is ever chosen for the user. */
  shouldResolveAudioDevices?: boolean;
  /**
   * A function that returns a promise, so a processor can be loaded when it is asked for and not
   * when the store is created. Code that uses it must handle both its absence and a rejected
   * promise.
   */
  createVideoProcessor?: () => Promise<VideoProcessor>;
};

/**
 * The keys are a contract with the store's factory list, which is mapped over this interface: a
 * service added here does not compile until it has a factory there, and the factory must return
 * the type given here.
 */
export interface MediaDevicesServices {
  audioInputTestService: AudioInputTestService;
  mediaDemandRegistry: MediaDemandRegistry;
  hardwareInteractionService: HardwareInteractionService;
  audioOutputTestService: AudioOutputTestService;
  avatarImagePreparationService: AvatarImagePreparationService;
  devicesUpdaterService: DevicesUpdaterService;
  hardwareSynchronizationService: HardwareSynchronizationService;
  microphoneLevelService: MicrophoneLevelService;
  secondCameraPreparationService: SecondCameraPreparationService;
  /**
   * The key is shorter than the class name. Look it up as `secondCameraService`, not as
   * `secondCameraStreamService`.
   */
  secondCameraService: SecondCameraStreamService;
  videoProcessingService: VideoProcessingService;
  stubVideoTrackService: StubVideoTrackService;
  systemDevicesPreferencesService: SystemDevicesPreferencesService;
  userAudioService: UserAudioService;
  /**
   * This key also differs from its class, `MediaStreamRequester`; the key is what other parts must
   * use.
   */
  mediaStreamForCallRequester: MediaStreamRequester;
  userAudioTrackService: UserAudioTrackService;
  userVideoTrackService: UserVideoTrackService;
  videoPreviewService: VideoPreviewService;
}

/** What every service, action and reaction of the store works with. */
export interface MediaContext {
  /**
   * The live state tree, not a snapshot: what one part changes in it is what the others read next.
   */
  instance: MediaDevicesInstance;
  dependencies: MediaDevicesDependencies;
  services: MediaDevicesServices;
}
