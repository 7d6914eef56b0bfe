import {
  isNotReadableAudioSource,
  isNotReadableVideoSource,
  isPermissionDeniedBySystemError,
  isPermissionDeniedError,
  readFailure,
} from './captureErrors';

type ScreenErrorKind =
  'shareScreenSourceNotAvailable' | 'screenRecordingPermissionDeniedBySystem' | 'screenRecordingPermissionDenied';
type DeviceErrorKind =
  | 'cameraOrMicrophoneError'
  | 'notReadableErrorVideo'
  | 'notReadableErrorAudio'
  | 'permissionDeniedBySystem'
  | 'requestedDeviceNotFound';

/** `name` is the failure's, for the text of `requestedDeviceNotFound`. */
export type CaptureErrorNotification = { name: string } & (
  { source: 'screenShare'; kind: ScreenErrorKind } | { source: 'devices'; kind: DeviceErrorKind }
);

export type CaptureErrorNotifications = {
  publish(notification: CaptureErrorNotification): void;
  /** Hides every error of both sources. */
  clear(): void;
};

export type CaptureErrorOptions = {
  notifications: CaptureErrorNotifications;
  /** The user's picture is a screen, so that a failure is one of the screen. */
  hasShowScreenShareError(): boolean;
  onFailedDueCamera?(): void;
  onFailedDueMic?(): void;
  /** Not called when the user or the browser refused. */
  onFailedDueUnknownReason?(): void;
};

export type CaptureErrorProcessor = ReturnType<typeof createCaptureErrorProcessor>;

/** Tells the user why a capture failed. */
export function createCaptureErrorProcessor(options: CaptureErrorOptions) {
  const { notifications, hasShowScreenShareError } = options;

  function publish(error: unknown, isScreenShare = hasShowScreenShareError()): string {
    const { name } = readFailure(error);
    if (isScreenShare) notifications.clear();
    const screenKind = isScreenShare && findScreenErrorKind(error);
    if (screenKind) notifications.publish({ source: 'screenShare', kind: screenKind, name });
    else {
      const kind = isScreenShare ? 'requestedDeviceNotFound' : findDeviceErrorKind(error);
      notifications.publish({ source: 'devices', kind, name });
    }
    return name;
  }

  return {
    processFailedDueScreenShare(error: unknown): void {
      publish(error, true);
    },
    processFailedDueCamera(error: unknown): void {
      publish(error);
      options.onFailedDueCamera?.();
    },
    processFailedDueMic(error: unknown): void {
      publish(error);
      options.onFailedDueMic?.();
    },
    processFailedDueUnknownReason(error: unknown): void {
      if (publish(error) !== 'NotAllowedError') options.onFailedDueUnknownReason?.();
    },
  };
}

function findScreenErrorKind(error: unknown): ScreenErrorKind | undefined {
  if (isNotReadableVideoSource(error)) return 'shareScreenSourceNotAvailable';
  if (isPermissionDeniedBySystemError(error)) return 'screenRecordingPermissionDeniedBySystem';
  if (isPermissionDeniedError(error)) return 'screenRecordingPermissionDenied';
  return undefined;
}

function findDeviceErrorKind(error: unknown): DeviceErrorKind {
  // A device that never answers fails by our own limit, whose name would tell nobody anything.
  if (['NotFoundError', 'Error'].includes(readFailure(error).name)) return 'cameraOrMicrophoneError';
  if (isNotReadableVideoSource(error)) return 'notReadableErrorVideo';
  if (isNotReadableAudioSource(error)) return 'notReadableErrorAudio';
  if (isPermissionDeniedBySystemError(error)) return 'permissionDeniedBySystem';
  return 'requestedDeviceNotFound';
}
