/*
 * Turns capture failures, device changes and slow video effects into messages of the notificator.
 * The three publishers share nothing but that notificator and keep no record of what they have
 * shown. Commands are handed to `send` and not awaited, so `publish` and `clear` return before a
 * message has appeared or gone.
 */
import type { Notificator } from '@pelora/notifications';
import type { CaptureErrorNotification, CaptureErrorNotifications } from '@pelora/requester-mediastream';

import { catchNotificationCommandFailure as send } from '../../shared';

export class CaptureErrorNotificationPublisher implements CaptureErrorNotifications {
  constructor(private readonly notificator: Notificator) {}

  /**
   * Hides the errors of both sources, since the publisher doesn't remember which of them it has
   * used.
   */
  clear(): void {
    send(this.notificator.screenShare.errors.hideAll());
    send(this.notificator.devices.errors.hideAll());
  }

  /**
   * The source is looked at before the kind, so a screen share error never reaches the device
   * branches. Of the device errors, `requestedDeviceNotFound` alone passes on the name of the
   * browser's error.
   */
  publish({ source, kind, name }: CaptureErrorNotification): void {
    const { screenShare, devices } = this.notificator;
    if (source === 'screenShare') send(screenShare.errors[kind].show());
    else if (kind === 'requestedDeviceNotFound') send(devices.errors[kind].show({ name }));
    else {
      // Camera and microphone often fail together, and are tried in more than one way.
      send(devices.errors[kind].hide());
      // Has to follow the hide: the other way round, the new message would be taken away at once.
      send(devices.errors[kind].show());
    }
  }
}

export type InputKind = 'audioInput' | 'video';
/**
 * A label exists just for the kinds that name a device, so `kind` must be narrowed before the
 * label is read.
 */
export type DeviceNotice = { kind: 'notAvailable' } | { kind: 'selected' | 'removed'; deviceLabel: string };

/**
 * Looked up by device kind, then by notice kind. `as const` keeps the literal names, so indexing
 * the notificator with them is type-checked.
 */
const DEVICE_MESSAGES = {
  audioInput: {
    notAvailable: 'noAvailableAudioInputSource',
    selected: 'currentSelectedAudioInputSourceIs',
    removed: 'selectedAudioInputSourceWasRemoved',
  },
  video: {
    notAvailable: 'noAvailableVideoSource',
    selected: 'currentSelectedVideoSourceIs',
    removed: 'selectedVideoSourceWasRemoved',
  },
} as const;

export type SystemDeviceNotificationOptions = {
  notificator: Notificator;
  shouldNotifyDeviceChanges?: boolean;
  /** Takes the place of the message that no device of a kind is left. */
  onNotAvailableDevice?: (deviceKind: InputKind) => void;
};

export class SystemDeviceNotifications {
  constructor(private readonly options: SystemDeviceNotificationOptions) {}

  /**
   * Addresses `devices` as a whole, where the `clear` of the capture error publisher stops at
   * `devices.errors`.
   */
  clear(): void {
    send(this.options.notificator.devices.hideAll());
  }

  publish(notice: DeviceNotice & { deviceKind: InputKind }): void {
    const { notificator, shouldNotifyDeviceChanges, onNotAvailableDevice } = this.options;
    // An option left undefined counts as off, and that silences `onNotAvailableDevice` as well as
    // the messages.
    if (!shouldNotifyDeviceChanges) return;
    const { errors, notifications } = notificator.devices;
    const messages = DEVICE_MESSAGES[notice.deviceKind];
    if (notice.kind !== 'notAvailable')
      send(notifications[messages[notice.kind]].show({ deviceLabel: notice.deviceLabel }));
    else if (onNotAvailableDevice) onNotAvailableDevice(notice.deviceKind);
    else send(errors[messages.notAvailable].show());
  }
}

export type EffectKind = 'blur' | 'replace';

/** The warning that an effect costs too many frames. */
export class VideoProcessingNotifications {
  constructor(private readonly notificator: Notificator) {}

  publish({ mode, fps, onDeactivate }: { mode: EffectKind; fps: number; onDeactivate: () => void }): void {
    // The rate is rounded down and turned into text, so 14.9 is passed as "14".
    send(this.warningOf(mode).show({ fps: String(Math.floor(fps)), onClickYes: onDeactivate }));
  }

  clear(mode: EffectKind): void {
    send(this.warningOf(mode).hide());
  }

  /**
   * Serves both `publish` and `clear`, so that the warning hidden for a mode is the same one that
   * was shown for it.
   */
  private warningOf(mode: EffectKind) {
    const { warningLowFpsBlurMode, warningLowFpsReplaceBackgroundImageMode } =
      this.notificator.background.notifications;
    return mode === 'blur' ? warningLowFpsBlurMode : warningLowFpsReplaceBackgroundImageMode;
  }
}
