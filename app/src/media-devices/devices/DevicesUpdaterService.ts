import { runInAction } from 'mobx';

import { CancelableRequest } from '@pelora/async';
import { StagedOperationService } from '@pelora/framework';
import { requestSystemDevices, type InputKind, type ListedDevice } from '@pelora/system-devices';

import type { MediaContext } from '../store/context';
import { createMediaLogger, errorNameOf } from '../store/logger';
import { InitDevicesResolver } from './InitDevicesResolver';

const log = createMediaLogger('DevicesUpdaterService');

type Update = { shouldReselectDevices: boolean; wanted?: InputKind };
type UpdateResult = { kind: 'updated' | 'failed' | 'cancelled' | 'unavailable' };

const RESULT_KINDS = { success: 'updated', failed: 'failed', cancelled: 'cancelled', skipped: 'cancelled' } as const;

/** A page that wasn't loaded securely has none. */
export const hasMediaDevicesFacility = (): boolean => navigator.mediaDevices !== undefined;

/** Keeps the list of devices current. Of updates that overlap, only the newest is applied. */
export class DevicesUpdaterService extends StagedOperationService<MediaContext, Update, ListedDevice[]> {
  private readonly initDevicesResolver: InitDevicesResolver;
  private readonly requesterDevices = new CancelableRequest(requestSystemDevices, { moduleName: 'DevicesRequester' });
  private hasInitializedDevices = false;

  constructor(context: MediaContext) {
    super(context);
    this.initDevicesResolver = new InitDevicesResolver(context);
    if (!hasMediaDevicesFacility()) this.instance.systemDevices.setStatus('notAvailable');
  }

  /** Chooses every kind of device anew. */
  startUpdatingDevices(): Promise<UpdateResult> {
    return this.update({ shouldReselectDevices: true });
  }

  /** Keeps the choices that still hold. `wanted`: the kind that the user is looking for. */
  refreshDevices(wanted?: InputKind): Promise<UpdateResult> {
    return this.update({ shouldReselectDevices: !this.hasInitializedDevices, wanted });
  }

  stopUpdatingDevices(): void {
    this.cancelOperation();
    this.requesterDevices.cancelRequest();
    if (!this.isServiceDestroyed) this.instance.systemDevices.setStatus('notAvailable');
  }

  protected override onDispose(): void {
    this.stopUpdatingDevices();
  }

  protected override onStart(): void {
    const { systemDevices } = this.instance;
    if (!systemDevices.isAvailable) systemDevices.setStatus('requested');
  }

  protected prepare({ wanted }: Update): Promise<ListedDevice[]> {
    return this.requesterDevices.request(this.instance.systemDevices.devices.items, wanted);
  }

  protected beforeApply(devices: ListedDevice[]): ListedDevice[] {
    return devices;
  }

  protected apply(devices: ListedDevice[], update: Update): void {
    const { systemDevices } = this.instance;
    const { audioInputDevice } = systemDevices.userDevices;
    const { deviceId, deviceLabel } = audioInputDevice;
    runInAction(() => {
      this.initDevicesResolver.initDevices(devices, update);
      this.hasInitializedDevices = true;
      systemDevices.setStatus('available');
      // "Default" is another microphone now, while its open track stays with the one before.
      const isOtherMicrophone = audioInputDevice.deviceId === deviceId && audioInputDevice.deviceLabel !== deviceLabel;
      this.replaceLostTracks({ isMicrophoneLost: Boolean(deviceLabel) && isOtherMicrophone });
    });
  }

  protected override onError({ error }: { error: unknown }): void {
    log('request failed', { errorName: errorNameOf(error) });
    this.instance.systemDevices.setStatus('failed');
  }

  private async update(update: Update): Promise<UpdateResult> {
    if (this.isServiceDestroyed) return { kind: 'cancelled' };
    if (!hasMediaDevicesFacility()) {
      this.instance.systemDevices.setStatus('notAvailable');
      return { kind: 'unavailable' };
    }
    const { status } = await this.runOperation(update);
    return { kind: RESULT_KINDS[status] };
  }

  /** A device that dropped out and is back has left the list as it was, but its track has ended, or never came. */
  private replaceLostTracks({ isMicrophoneLost }: { isMicrophoneLost: boolean }): void {
    const { audioTrack, videoTrack } = this.instance.userMedia;
    const isLost = ({ isFailed, track }: typeof videoTrack) => isFailed || track?.readyState === 'ended';
    if (isLost(videoTrack)) videoTrack.reset();
    if (isMicrophoneLost || isLost(audioTrack)) {
      audioTrack.reset();
      this.services.userAudioTrackService.repeatRequest();
    }
  }
}
