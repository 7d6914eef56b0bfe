import { StoreReaction, switchReaction, watchReaction } from '@pelora/framework';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { noop } from '@pelora/utils';

import type { MediaContext } from '../store/context';
import { hasMediaDevicesFacility } from './DevicesUpdaterService';

/** One plug brings several events, and a device needs a moment before it answers. */
const DEVICE_CHANGE_REFRESH_DELAY = 3000;
/** After sleep the devices come back one by one. */
const RESUME_DEVICES_UPDATE_DELAY = 8000;

/** Of devices that are allowed again, only the permission tells. */
function followPermissions(onChange: () => void): () => void {
  const life = new AbortController();
  for (const name of ['camera', 'microphone'] as const)
    navigator.permissions.query({ name }).then(
      (permission) => permission.addEventListener('change', onChange, { signal: life.signal }),
      noop, // not every browser knows both
    );
  return () => life.abort();
}

/** Reads the devices anew after one was plugged or unplugged, was allowed again, or has failed in its place. */
export class DeviceChangeReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    if (!hasMediaDevicesFacility()) return () => {};
    const { mediaDevices } = navigator;
    const { systemDevices } = this.instance;
    const isResting = () => ['initial', 'notAvailable'].includes(systemDevices.status);
    const delay = new TimeoutRequester();
    const refresh = () => void this.services.devicesUpdaterService.refreshDevices();
    const onChange = () => delay.request(refresh, DEVICE_CHANGE_REFRESH_DELAY);
    const stopListening = () => {
      mediaDevices.removeEventListener('devicechange', onChange);
      delay.cancelRequest();
    };

    this.addDisposer(stopListening);
    this.addDisposer(this.followLostTracks(isResting, onChange));
    this.addDisposer(followPermissions(() => !isResting() && onChange()));
    return switchReaction(isResting, stopListening, () => mediaDevices.addEventListener('devicechange', onChange), {
      fireImmediately: true,
    });
  }

  /** Of a device that stays plugged in, only the end of its track tells. */
  private followLostTracks(isResting: () => boolean, onLost: () => void): () => void {
    const { systemDevices, userMedia } = this.instance;
    const getDeviceTracks = () => {
      if (isResting()) return [];
      const hasCamera = !systemDevices.userDevices.isScreenShareVideoSource;
      return [userMedia.audioTrack.track, hasCamera ? userMedia.videoTrack.track : undefined];
    };
    let listening = new AbortController();
    const stopWatching = watchReaction(
      getDeviceTracks,
      (tracks) => {
        listening.abort();
        listening = new AbortController();
        for (const track of tracks) track?.addEventListener('ended', onLost, { signal: listening.signal });
      },
      { compare: 'shallow' },
    );
    return () => {
      stopWatching();
      listening.abort();
    };
  }
}

/** Lets the devices go while the window is hidden or the computer sleeps, unless a call needs them. */
export class DeviceLifecycleReaction extends StoreReaction<MediaContext> {
  private readonly resumeDelay = new TimeoutRequester();
  private wasSuspended = false;

  protected run(): () => void {
    const { applicationLifecycle } = this.dependencies.coreApi;
    let lifecycle = applicationLifecycle.getState();
    const evaluate = () => {
      this.resumeDelay.cancelRequest();
      if (this.services.mediaDemandRegistry.hasSuspensionProtection()) this.serveCall();
      else if (lifecycle.isSuspended || !lifecycle.isVisible) this.rest(lifecycle.isSuspended);
      else this.wake();
    };

    this.addDisposer(() => this.resumeDelay.cancelRequest());
    this.addDisposer(
      applicationLifecycle.subscribe((state) => {
        lifecycle = state;
        evaluate();
      }),
    );
    evaluate();
    return watchReaction(() => this.services.mediaDemandRegistry.hasSuspensionProtection(), evaluate);
  }

  private serveCall(): void {
    const { isAvailable, isRequested } = this.instance.systemDevices;
    this.services.videoPreviewService.resume();
    if (!isAvailable && !isRequested) this.updateDevices();
  }

  private rest(isSuspended: boolean): void {
    this.wasSuspended ||= isSuspended;
    this.services.devicesUpdaterService.stopUpdatingDevices();
    // To show that screen again, the user would have to pick it again.
    const hasPickedScreen =
      this.instance.systemDevices.userDevices.isScreenShareVideoSource &&
      this.dependencies.screenShareVideoTrackRequestBehavior === 'system-picker';
    if (!hasPickedScreen) this.services.videoPreviewService.suspend();
  }

  private wake(): void {
    this.services.videoPreviewService.resume();
    if (this.wasSuspended) this.resumeDelay.request(() => this.updateDevices(), RESUME_DEVICES_UPDATE_DELAY);
    else this.updateDevices();
  }

  private updateDevices(): void {
    this.wasSuspended = false;
    void this.services.devicesUpdaterService.startUpdatingDevices();
  }
}
