/*
 * Turns store state into calls on the microphone's track service: which request is in force,
 * whether a track in hand has to go, and when a preview is tried again. The window's lifecycle
 * enters through a box, so a change of visibility reruns the same conditions as a change of device
 * or demand. The first two reactions ask the same question in opposite senses, so the request is
 * dropped and the reset of the track scheduled by one change.
 */
import { observable, runInAction } from 'mobx';

import { StoreReaction, watchReaction } from '@pelora/framework';
import { FAKE_AUDIO_IN_DEVICE_ID } from '@pelora/requester-mediastream';
import { getBrowserInfo } from '@pelora/utils';

import type { LifecycleState } from '../core/coreApi';
import type { MediaContext } from '../store/context';
import type { AudioInputRequest } from '../user-media/AudioInputPreviewModel';

const TOUCH_DEVICE_SAMPLE_RATE = 16_000;

function chooseSampleRate(): number | undefined {
  const { isIOS, isTouchMacOS } = getBrowserInfo();
  return isIOS || isTouchMacOS ? TOUCH_DEVICE_SAMPLE_RATE : undefined;
}

/** Decides which microphone is wanted: the chosen one while a call or a visible preview needs it. */
export class SyncAudioInputRequest extends StoreReaction<MediaContext> {
  private readonly sampleRate = chooseSampleRate();

  protected run(): () => void {
    const { userMedia } = this.instance;
    const service = this.services.userAudioTrackService;
    const { applicationLifecycle } = this.dependencies.coreApi;
    // The lifecycle arrives through a subscription, which reactions cannot track, so its latest
    // state is mirrored here.
    const lifecycle = observable.box(applicationLifecycle.getState(), { deep: false });

    this.addDisposer(applicationLifecycle.subscribe((state) => runInAction(() => lifecycle.set(state))));
    this.addDisposer(
      watchReaction(
        () => (this.mayCapture(lifecycle.get()) ? this.getRequest() : undefined),
        (request) => service.syncRequest(request),
        { compare: 'structural', fireImmediately: true },
      ),
    );
    this.addDisposer(
      watchReaction(
        () => !this.mayCapture(lifecycle.get()) && userMedia.audioTrack.track !== undefined,
        (hasToReset) => service.syncAvailability(hasToReset),
        { fireImmediately: true },
      ),
    );
    // This does not fire at the start, as the first value of the counter is no retry.
    this.addDisposer(
      watchReaction(
        () => userMedia.audioInputPreviewRetryVersion,
        () => service.retryPreview(),
      ),
    );
    return () => service.stopSync();
  }

  private mayCapture({ isSuspended, isVisible }: LifecycleState): boolean {
    // Demand for audio outweighs the window: hidden with demand may capture, hidden without it may
    // not.
    const isAwake = this.services.mediaDemandRegistry.hasAudioDemand() || (isVisible && !isSuspended);
    return isAwake && this.instance.systemDevices.isAvailable;
  }

  private getRequest(): AudioInputRequest | undefined {
    const { userMedia, systemDevices } = this.instance;
    const microphone = systemDevices.userDevices.audioInputDevice;
    const isNeeded = this.services.mediaDemandRegistry.hasAudioDemand() || userMedia.hasAudioInputPreviewOwners();
    // The fake id is still a request, unlike undefined: a visible window without demand or preview
    // asks for the fake device, a hidden one for nothing.
    const audioInputDeviceId = isNeeded ? microphone.deviceId : FAKE_AUDIO_IN_DEVICE_ID;
    if (!audioInputDeviceId) return undefined;
    return { audioInputDeviceId, echoCancellation: microphone.isActiveEchoCancellation, sampleRate: this.sampleRate };
  }
}
