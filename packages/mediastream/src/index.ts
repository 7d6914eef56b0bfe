export { runSequentially, type SequentialResult } from '@pelora/async';

export {
  applyAdvancedCapabilities,
  hasCapability,
  hasSomeCapability,
  resolvePanTiltZoomPosition,
  type AdvancedSettings,
  type PanTiltZoomStep,
} from './capabilities';
export { createMediaStreamConstraints, type CaptureOptions } from './constraints';
export { applyStreamConstraints, MediaStreamConstraintsUpdater } from './constraintsUpdater';
export {
  addEventListenerInactiveMediaStream,
  addEventListenerVideoTrack,
  removeEventListenerVideoTrack,
} from './trackEvents';
export {
  getFirstVideoTrack,
  hasAudioTracks,
  hasNotLiveTrack,
  stopStreamTracks,
  stopTrack,
  trackToMediaStream,
} from './tracks';
export { getUserMediaWithTimeout, USER_MEDIA_WAIT_TIMEOUT, type UserMediaOptions } from './userMedia';
export {
  CancelableUserMediaRequester,
  createCancelableMediaStreamRequester,
  type UserMediaRequest,
} from './userMediaRequester';
