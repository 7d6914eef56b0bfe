export { resolveInitAvailableDevice, type AvailableDeviceSearch } from './availableDevice';
export {
  createCaptureErrorProcessor,
  type CaptureErrorNotification,
  type CaptureErrorNotifications,
  type CaptureErrorOptions,
  type CaptureErrorProcessor,
} from './captureErrorProcessor';
export {
  isMissingDevice,
  isNotReadableAudioSource,
  isNotReadableVideoSource,
  isPermissionDeniedBySystemError,
  isPermissionDeniedError,
} from './captureErrors';
export {
  FAKE_AUDIO_IN_DEVICE_ID,
  FAKE_RESOLUTION,
  FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID,
  ID_FAKE_AUDIO_ERROR,
  isFakeAudioError,
} from './fakeDevices';
export {
  RequesterVideoTrack,
  type RequesterVideoTrackHooks,
  type VideoFailure,
  type VideoRequestData,
  type VideoStart,
} from './requesterVideoTrack';
export { RequestTrackMemoized } from './requestTrackMemoized';
export { resolveRequestAudioTrack, type AudioTrackRequest, type AudioTrackResult } from './resolveRequestAudioTrack';
export {
  resolveRequestVideoTrack,
  type ScreenCapture,
  type VideoResolution,
  type VideoTrackRequest,
  type VideoTrackResult,
} from './resolveRequestVideoTrack';
