/** What a caller wants to capture. A value that is missing, empty or 0 asks for nothing. */
export type CaptureOptions = {
  /** True by default, but without `audioDeviceId` no sound is asked for. */
  audio?: boolean;
  /** True by default. */
  video?: boolean;
  audioDeviceId?: string;
  videoDeviceId?: string;
  /** The wanted size; the camera gives the nearest that it has. */
  width?: number;
  height?: number;
  maxWidth?: number;
  maxHeight?: number;
  minWidth?: number;
  minHeight?: number;
  aspectRatio?: number;
  mozMediaSource?: string;
  mediaSource?: string;
  echoCancellation?: boolean;
  sampleRate?: number;
};

export function createMediaStreamConstraints(options: CaptureOptions): MediaStreamConstraints {
  const { audio = true, video = true, audioDeviceId, echoCancellation, sampleRate } = options;
  return {
    audio: audio && audioDeviceId ? { deviceId: { exact: audioDeviceId }, echoCancellation, sampleRate } : false,
    video: video && (createVideoConstraints(options) ?? true),
  };
}

function createVideoConstraints(options: CaptureOptions): MediaTrackConstraints | undefined {
  return dropEmpty({
    mozMediaSource: options.mozMediaSource,
    mediaSource: options.mediaSource,
    deviceId: dropEmpty({ exact: options.videoDeviceId }),
    width: dropEmpty({ ideal: options.width, max: options.maxWidth, min: options.minWidth }),
    height: dropEmpty({ ideal: options.height, max: options.maxHeight, min: options.minHeight }),
    aspectRatio: dropEmpty({ ideal: options.aspectRatio }),
  });
}

/** The record without its falsy members, or nothing when none is left. */
function dropEmpty(record: Record<string, unknown>): Record<string, unknown> | undefined {
  const members = Object.entries(record).filter(([, value]) => value);
  return members.length > 0 ? Object.fromEntries(members) : undefined;
}
