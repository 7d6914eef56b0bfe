/*
 * Assembles the media devices store: one audio processor, a factory for each service, the merged
 * actions and the list of reactions all go to `Store`, and its public API goes back to the caller.
 * Services and reactions are built from the shared context, through which they can reach the
 * state, the dependencies and each other. The audio processor is not in that context, so it is
 * handed separately to the parts that need it. The recorder and player for the sound tests come in
 * as arguments, which lets a caller replace them without touching the services.
 */
import { AudioProcessor } from '@pelora/audio-utils';
import { Store } from '@pelora/framework';

import { avatarActions } from '../avatar/actions';
import { AvatarImagePreparationService } from '../avatar/AvatarImagePreparationService';
import { AvatarFrameSyncReaction, AvatarPersistenceReaction } from '../avatar/reactions';
import { backgroundActions } from '../background/actions';
import { BackgroundPersistenceReaction, VideoProcessingReaction } from '../background/reactions';
import { VideoProcessingService } from '../background/VideoProcessingService';
import { captureActions } from '../call-stream/actions';
import { MediaDemandRegistry } from '../call-stream/MediaDemandRegistry';
import { MediaStreamRequester } from '../call-stream/MediaStreamRequester';
import { NotifyReadyToInteract } from '../call-stream/NotifyReadyToInteract';
import { StubVideoTrackService } from '../call-stream/StubVideoTrackService';
import { AcquireVideoTrackForCall, ReturnToCameraOnEndedScreenTrack } from '../camera/reactions';
import { UserVideoTrackService } from '../camera/UserVideoTrackService';
import { VideoPreviewService } from '../camera/VideoPreviewService';
import type { MediaDevices, VideoBackgroundSource } from '../contracts';
import { deviceActions } from '../devices/actions';
import { DevicesUpdaterService } from '../devices/DevicesUpdaterService';
import { DeviceChangeReaction, DeviceLifecycleReaction } from '../devices/reactions';
import { headsetActions } from '../headset/actions';
import { HardwareInteractionService } from '../headset/HardwareInteractionService';
import { HardwareSynchronizationService, HardwareSyncReaction } from '../headset/HardwareSynchronizationService';
import { MicrophoneLevelReaction, MicrophoneLevelService } from '../microphone/MicrophoneLevelService';
import { RunAudioProcessor, SyncAudioTrackEnabled, SyncUserAudioTrack } from '../microphone/reactions';
import { SyncAudioInputRequest } from '../microphone/SyncAudioInputRequest';
import { UserAudioService } from '../microphone/UserAudioService';
import { UserAudioTrackService } from '../microphone/UserAudioTrackService';
import { PreferencesReaction, SystemDevicesPreferencesService } from '../preferences/SystemDevicesPreferencesService';
import { secondCameraActions } from '../second-camera/actions';
import {
  SecondCameraPreparationReaction,
  SecondCameraPreparationService,
} from '../second-camera/SecondCameraPreparationService';
import { SecondCameraStreamService } from '../second-camera/SecondCameraStreamService';
import { shareActions } from '../share/actions';
import { ShareMainStreamSourceReaction, UserMainStreamSourceReaction } from '../share/mainStreamReactions';
import { ScreenSourceVideoTrackReaction } from '../share/ScreenSourceVideoTrackReaction';
import { soundTestActions } from '../sound-tests/actions';
import { AudioInputTestPlaybackReaction } from '../sound-tests/AudioInputTestPlaybackReaction';
import { AudioInputTestService } from '../sound-tests/AudioInputTestService';
import type { createAudioRecorder } from '../sound-tests/AudioLevelRecorder';
import { AudioOutputTestService, type CreateTestPlayer } from '../sound-tests/AudioOutputTestService';
import { userMediaActions } from '../user-media/actions';
import type { MediaContext, MediaDevicesDependencies, MediaDevicesServices } from './context';
import { createPublicState } from './createPublicState';
import { createMediaDevicesModel } from './MediaDevicesModel';

/**
 * Leaving out the options, or just the list, gives an empty list of background sources.
 */
export type MediaDevicesOptions = { videoBackgroundSources?: readonly VideoBackgroundSource[] };

/**
 * `createAudioRecorder` is imported as a type only, so this takes its signature without loading
 * the recorder module. A replacement must accept the same arguments and return the same type.
 */
type SoundTestTools = { createRecorder: typeof createAudioRecorder; createPlayer: CreateTestPlayer };

/**
 * Mapping over the services interface ties each key to its own result type. A forgotten factory,
 * or one that returns an unfitting type, is a compile error here and not a missing service at run
 * time.
 */
type ServiceFactories = { [Name in keyof MediaDevicesServices]: (context: MediaContext) => MediaDevicesServices[Name] };

/** The order of both lists matters: each part finds the effects of those before it, and they end in reverse. */
export function createMediaDevicesStore(
  dependencies: MediaDevicesDependencies,
  { createRecorder, createPlayer }: SoundTestTools,
  { videoBackgroundSources = [] }: MediaDevicesOptions = {},
): MediaDevices {
  // Created per call, so two stores never share a processor. Within one store it must stay a
  // single instance: the input test, the user's audio, the stream for a call, the reaction that
  // runs it and the public state all receive this same object, and a second one would split them.
  const audioProcessor = new AudioProcessor();

  // Nothing is constructed in this object. Each value is a function that waits for the context,
  // which is why the services can be listed before the store and its state tree exist.
  const services: ServiceFactories = {
    // The recorder factory is handed over without being called, so creating a recorder is left to
    // the service.
    audioInputTestService: (context) => new AudioInputTestService(context, audioProcessor, createRecorder),
    mediaDemandRegistry: (context) => new MediaDemandRegistry(context),
    hardwareInteractionService: (context) => new HardwareInteractionService(context),
    // As with the recorder, the service gets the means to make a player and not a finished one.
    audioOutputTestService: (context) => new AudioOutputTestService(context, createPlayer),
    avatarImagePreparationService: (context) => new AvatarImagePreparationService(context),
    devicesUpdaterService: (context) => new DevicesUpdaterService(context),
    hardwareSynchronizationService: (context) => new HardwareSynchronizationService(context),
    microphoneLevelService: (context) => new MicrophoneLevelService(context),
    secondCameraPreparationService: (context) => new SecondCameraPreparationService(context),
    secondCameraService: (context) => new SecondCameraStreamService(context),
    videoProcessingService: (context) => new VideoProcessingService(context),
    stubVideoTrackService: (context) => new StubVideoTrackService(context),
    systemDevicesPreferencesService: (context) => new SystemDevicesPreferencesService(context),
    // Works on the same processor as the input test above, so a change that one of them makes to
    // it also reaches the other.
    userAudioService: (context) => new UserAudioService(context, audioProcessor),
    // The third service on the shared processor. Giving it one of its own would cut the stream for
    // a call off from what the others do with the audio.
    mediaStreamForCallRequester: (context) => new MediaStreamRequester(context, audioProcessor),
    userAudioTrackService: (context) => new UserAudioTrackService(context),
    userVideoTrackService: (context) => new UserVideoTrackService(context),
    videoPreviewService: (context) => new VideoPreviewService(context),
  };

  // The model is passed as a function, so `Store` decides when to create it. The action groups are
  // spread into one object, so their names must be unique across all groups: a repeated name
  // raises no error here, and the later group silently replaces the earlier one, with
  // `shareActions` winning over all the others. Reactions are functions of the context like the
  // services, and `RunAudioProcessor` is the only one that also takes the processor.
  const store = new Store(() => createMediaDevicesModel(videoBackgroundSources), {
    dependencies,
    services,
    executableActionFactories: {
      ...deviceActions,
      ...userMediaActions,
      ...captureActions,
      ...soundTestActions,
      ...headsetActions,
      ...backgroundActions,
      ...avatarActions,
      ...secondCameraActions,
      ...shareActions,
    },
    reactions: [
      (context) => new AudioInputTestPlaybackReaction(context),
      (context) => new NotifyReadyToInteract(context),
      (context) => new ReturnToCameraOnEndedScreenTrack(context),
      (context) => new PreferencesReaction(context),
      (context) => new DeviceChangeReaction(context),
      (context) => new DeviceLifecycleReaction(context),
      (context) => new SyncAudioTrackEnabled(context),
      (context) => new AvatarPersistenceReaction(context),
      (context) => new AvatarFrameSyncReaction(context),
      (context) => new MicrophoneLevelReaction(context),
      (context) => new VideoProcessingReaction(context),
      (context) => new BackgroundPersistenceReaction(context),
      (context) => new UserMainStreamSourceReaction(context),
      (context) => new ShareMainStreamSourceReaction(context),
      (context) => new HardwareSyncReaction(context),
      (context) => new RunAudioProcessor(context, audioProcessor),
      (context) => new SyncUserAudioTrack(context),
      (context) => new SyncAudioInputRequest(context),
      (context) => new AcquireVideoTrackForCall(context),
      (context) => new ScreenSourceVideoTrackReaction(context),
      (context) => new SecondCameraPreparationReaction(context),
    ],
    // The processor is added by closure because `instanceToPublicAPI` is given just the state
    // tree. What a caller may read of the state is decided in `createPublicState`, so a new field
    // in the model stays out of the public state until it is added there.
    instanceToPublicAPI: (instance) => createPublicState(instance, audioProcessor),
  });
  // The store variable itself is not returned, so whatever a caller needs must be reachable
  // through the public API.
  return store.getPublicAPI();
}
