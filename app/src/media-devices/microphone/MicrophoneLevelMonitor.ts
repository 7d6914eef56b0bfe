/*
 * Opens a microphone track of its own, measures its volume at intervals and tells the listener to
 * show or hide a notification. Each start creates a measurement object that holds the track and
 * the meter and also identifies the run: after waiting for the microphone, a start compares it
 * with the current one to learn whether it was stopped or replaced. Every reading feeds one of two
 * throttled calls and cancels the other.
 */
import { isCancelError } from '@pelora/async';
import { AnimationFrameRunner, resolveVolumeMediaStream, type VolumeMeter } from '@pelora/audio-utils';
import { CancelableUserMediaRequester } from '@pelora/mediastream';

import type { MicrophoneLevelSubscriber } from '../contracts';
import { createMediaLogger, errorNameOf } from '../store/logger';
import { throttleWindow, type ThrottleWindow } from '../store/throttleWindow';
import { discardTrack } from '../user-media/TrackSlot';

/**
 * The limit is inclusive: 20 counts as speech, 19 doesn't.
 */
const SPEECH_VOLUME = 20;
const READINGS_PER_SECOND = 1;
const SHOW_WINDOW_MS = 5000;
const HIDE_WINDOW_MS = 2500;

const log = createMediaLogger('MicrophoneLevelMonitor');

type Measurement = { track?: MediaStreamTrack; meter?: VolumeMeter };

/** Tells when somebody speaks. It opens the microphone for itself, since the muted track is silent. */
export class MicrophoneLevelMonitor {
  private readonly runner = new AnimationFrameRunner();
  private readonly requester = new CancelableUserMediaRequester();
  private readonly show: ThrottleWindow<[]>;
  private readonly hide: ThrottleWindow<[]>;
  private measurement: Measurement | undefined;

  constructor(private readonly listener: MicrophoneLevelSubscriber) {
    this.show = throttleWindow(() => listener.showNotification(), SHOW_WINDOW_MS, { isLeading: true });
    this.hide = throttleWindow(() => listener.hideNotification(), HIDE_WINDOW_MS);
  }

  async start(deviceId: string): Promise<void> {
    // stop hides the notification too, so the listener is told once in either case.
    if (this.measurement) this.stop();
    else this.listener.hideNotification();
    const measurement: Measurement = {};
    this.measurement = measurement;
    try {
      const constraintOptions = { audioDeviceId: deviceId, video: false };
      const track = await this.requester.requestAudioTrack({ constraintOptions });
      // No measurement holds this track yet, so stop could not have released it. Left alone, it
      // would keep the microphone open.
      if (this.measurement !== measurement) {
        discardTrack(track);
        return;
      }
      // Stored before the meter is made: if that throws, the stop below still finds the track to
      // discard.
      measurement.track = track;
      const meter = resolveVolumeMediaStream(new MediaStream([track]), { isSmoothed: false });
      measurement.meter = meter;
      this.runner.activate();
      this.runner.run(() => this.handleVolume(meter.getVolume()), READINGS_PER_SECOND);
    } catch (error) {
      // An outdated start must not call stop, which would end the measurement that replaced it.
      if (this.measurement !== measurement || isCancelError(error)) return;
      log('failed to start microphone level measurement', { errorName: errorNameOf(error) });
      this.stop();
    }
  }

  stop(): void {
    const { measurement } = this;
    if (!measurement) return;
    // Cleared first, so that a start still waiting sees it is outdated and a second stop returns
    // early.
    this.measurement = undefined;
    this.requester.cancelRequest();
    this.runner.deactivate();
    this.show.cancel();
    this.hide.cancel();
    if (measurement.track) discardTrack(measurement.track);
    measurement.meter?.destroy().catch((error: unknown) => log('failed to destroy microphone volume meter', error));
    this.listener.hideNotification();
  }

  private handleVolume(volume: number): void {
    // A volume of 35 calls show and cancels a pending hide; a volume of 5 does the reverse.
    const [wanted, outdated] = volume >= SPEECH_VOLUME ? [this.show, this.hide] : [this.hide, this.show];
    outdated.cancel();
    wanted();
  }
}
