/*
 * Turns the flags of a participant into what a microphone or camera button shows: icon, colour,
 * title and whether it is muted. The two exported functions bring the fields of their device into
 * one common form, and `describe` then treats both alike.
 */
import { uiMessagesDescriptors as texts } from '@pelora/translations';

import type { ParticipantFields } from '../contracts';

type MediaFlags = { isMutedFromClient: boolean; isMutedFromServer: boolean; isActive: boolean };

const MICROPHONE = {
  icon: 'mic',
  on: texts.microphoneOn,
  off: texts.microphoneOff,
  byServer: texts.microphoneIsMutedOnTheServer,
  byClient: texts.userMicrophoneIsMuted,
};
const CAMERA = {
  icon: 'videocam',
  on: texts.cameraOn,
  off: texts.cameraOff,
  byServer: texts.cameraIsMutedOnTheServer,
  byClient: texts.userCameraIsMuted,
};
type Device = typeof MICROPHONE | typeof CAMERA;

/**
 * The order decides: a mute by the server hides one by the client, and activity counts only when
 * there is neither.
 */
function mediaToggleColor({ isMutedFromClient, isMutedFromServer, isActive }: MediaFlags) {
  if (isMutedFromServer) return 'error' as const;
  if (isMutedFromClient) return 'orange' as const;
  return isActive ? ('green' as const) : ('gray' as const);
}

/**
 * Each of the four pairs of flags has its own text. MediaToggle relies on that, as it tells by a
 * new title that either side has switched.
 */
function mediaToggleTitle(device: Device, { isMutedFromClient, isMutedFromServer }: MediaFlags) {
  if (isMutedFromServer) return isMutedFromClient ? device.off : device.byServer;
  return isMutedFromClient ? device.byClient : device.on;
}

function describe(device: Device, flags: MediaFlags) {
  // A mute on either side is enough, and turns `mic` into `mic_off`.
  const isMuted = flags.isMutedFromClient || flags.isMutedFromServer;
  return {
    isMuted,
    icon: isMuted ? `${device.icon}_off` : device.icon,
    color: mediaToggleColor(flags),
    title: mediaToggleTitle(device, flags),
  };
}

export type MediaState = ReturnType<typeof describe>;

export const describeMicrophone = (participant: ParticipantFields): MediaState =>
  describe(MICROPHONE, {
    isMutedFromClient: participant.isMutedMicFromClient,
    isMutedFromServer: participant.isMutedMicFromServer,
    isActive: participant.isActiveMic,
  });

/**
 * With `isActive` fixed at false, a camera that is not muted is gray, never green.
 */
export const describeCamera = (participant: ParticipantFields): MediaState =>
  describe(CAMERA, {
    isMutedFromClient: participant.isMutedCameraFromClient,
    isMutedFromServer: participant.isMutedCameraFromServer,
    isActive: false,
  });
