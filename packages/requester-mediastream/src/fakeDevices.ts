/** Stands where a microphone's id is expected: none is wanted now. */
export const FAKE_AUDIO_IN_DEVICE_ID = 'FAKE_AUDIO_IN_DEVICE_ID';

/** Stands where a camera's id is expected: the user's picture is a screen. */
export const FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID = 'FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID';

/** Goes with the screen, which has no resolution to choose from. */
export const FAKE_RESOLUTION = { id: 'fake', aspectRatio: 1, width: 1, height: 1, token: { id: 'fake' } };

export const ID_FAKE_AUDIO_ERROR = 'ID_FAKE_AUDIO_ERROR';

export function createFakeAudioError(): Error {
  return Object.assign(new Error('AudioInputDeviceId is fake'), { id: ID_FAKE_AUDIO_ERROR });
}

/** The microphone was let go on purpose. */
export function isFakeAudioError(error: unknown): boolean {
  return typeof error === 'object' && error !== null && 'id' in error && error.id === ID_FAKE_AUDIO_ERROR;
}
