/*
 * Builds media devices from one flat object of inputs. The exported function sorts the inputs into
 * the store's dependencies and its initial state, while `createCoreApi` assembles the part that
 * deals with storage, lifecycle and messages. The audio and video error processors share one
 * publisher and the same failure callbacks, and differ in how they answer whether a failure is
 * told as one of screen sharing.
 */
import { createCaptureErrorProcessor, type CaptureErrorOptions } from '@pelora/requester-mediastream';

import type { MediaDevices } from '../contracts';
import { backgroundImageStorage } from '../images/BackgroundImageStorage';
import type { MediaDevicesDependencies } from '../store/context';
import { createMediaDevices } from '../store/createMediaDevices';
import type { MediaDevicesOptions } from '../store/createMediaDevicesStore';
import type { MediaDevicesCoreApi } from './coreApi';
import {
  CaptureErrorNotificationPublisher,
  SystemDeviceNotifications,
  VideoProcessingNotifications,
  type SystemDeviceNotificationOptions,
} from './notifications';

/**
 * `notifications` is taken out of the capture error options because it is built here from
 * `notificator`. The two storages are optional, as `backgroundImageStorage` steps in for either.
 */
export type MediaDevicesInputs = Omit<MediaDevicesDependencies, 'coreApi'> &
  SystemDeviceNotificationOptions &
  Partial<Omit<CaptureErrorOptions, 'notifications'>> &
  Pick<MediaDevicesCoreApi, 'applicationLifecycle' | 'desktopReadiness' | 'screenShare' | 'systemDevicesPreferences'> &
  Partial<Pick<MediaDevicesCoreApi, 'avatarStorage' | 'videoBackgroundStorage'>> & {
    initialState?: MediaDevicesOptions;
  };

export function createMediaDevicesFromCore(inputs: MediaDevicesInputs): MediaDevices {
  return createMediaDevices(
    {
      coreApi: createCoreApi(inputs),
      screenShareVideoTrackEndedBehavior: inputs.screenShareVideoTrackEndedBehavior,
      screenShareVideoTrackRequestBehavior: inputs.screenShareVideoTrackRequestBehavior,
      shouldResolveAudioDevices: inputs.shouldResolveAudioDevices,
      createVideoProcessor: inputs.createVideoProcessor,
    },
    inputs.initialState,
  );
}

function createCoreApi(inputs: MediaDevicesInputs): MediaDevicesCoreApi {
  const { notificator, onFailedDueCamera, onFailedDueMic, onFailedDueUnknownReason } = inputs;
  const notifications = new CaptureErrorNotificationPublisher(notificator);
  // Each call makes a separate processor, and the predicate is the one thing that sets them apart.
  const createFailures = (hasShowScreenShareError: () => boolean) =>
    createCaptureErrorProcessor({
      notifications,
      hasShowScreenShareError,
      onFailedDueCamera,
      onFailedDueMic,
      onFailedDueUnknownReason,
    });

  // With neither storage given, avatar and background share one object. A failed screen capture is
  // handled by a third processor whose predicate is true, whatever `hasShowScreenShareError` says.
  // `SystemDeviceNotifications` keeps `inputs` itself and reads its options from there at each
  // publish.
  return {
    avatarStorage: inputs.avatarStorage ?? backgroundImageStorage,
    videoBackgroundStorage: inputs.videoBackgroundStorage ?? backgroundImageStorage,
    applicationLifecycle: inputs.applicationLifecycle,
    desktopReadiness: inputs.desktopReadiness,
    screenShare: inputs.screenShare,
    systemDevicesPreferences: inputs.systemDevicesPreferences,
    audioTrackRequestFailures: createFailures(() => false),
    videoTrackRequestFailures: {
      ...createFailures(inputs.hasShowScreenShareError ?? (() => false)),
      processFailedDueScreenShare: createFailures(() => true).processFailedDueUnknownReason,
    },
    systemDeviceNotifications: new SystemDeviceNotifications(inputs),
    videoProcessingNotifications: new VideoProcessingNotifications(notificator),
  };
}
