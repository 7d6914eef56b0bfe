/*
 * Finds out the resolutions of the chosen second camera while at least one owner is interested.
 * Owners sit in an observable set, and the reaction turns the set and the chosen device into one
 * value: an id to prepare, or undefined to cancel. A preparation opens the camera, reads its
 * resolutions, closes it and stores the result, with its status kept in the device's model
 * throughout.
 */
import { observable, runInAction } from 'mobx';

import { StagedOperationService, StoreReaction, watchReaction } from '@pelora/framework';
import { CancelableUserMediaRequester, stopTrack } from '@pelora/mediastream';

import type { MediaOwner, VideoResolution } from '../contracts';
import { getTrackResolutions } from '../devices/resolutions';
import type { MediaContext } from '../store/context';
import { createMediaLogger } from '../store/logger';

const log = createMediaLogger('SecondCameraPreparationService');

type Resolutions = readonly VideoResolution[];

/** Opens the second camera for a moment, to learn which resolutions it has. */
export class SecondCameraPreparationService extends StagedOperationService<MediaContext, string, Resolutions> {
  /**
   * Being observable, the set lets the reaction notice the first owner and the departure of the
   * last.
   */
  private readonly owners = observable.set<MediaOwner>([], { deep: false });
  private readonly requester = new CancelableUserMediaRequester();

  hasOwners(): boolean {
    return this.owners.size > 0;
  }

  /** An owner that asks again wants a failed preparation repeated. */
  acquire(owner: MediaOwner): void {
    if (this.isServiceDestroyed) return;
    const { deviceId, isPreparationFailed } = this.selection;
    // Adding an owner starts nothing here. The first one makes the reaction prepare the device; a
    // second leaves its value unchanged and shares the result. Calling again is thus the way to
    // repeat a failure, which the reaction would not notice.
    if (!this.owners.has(owner)) runInAction(() => this.owners.add(owner));
    else if (deviceId && isPreparationFailed) this.prepareDevice(deviceId);
  }

  release(owner: MediaOwner): void {
    runInAction(() => this.owners.delete(owner));
  }

  prepareDevice(deviceId: string): void {
    void this.runOperation(deviceId);
  }

  cancel(): void {
    // The operation is cancelled before its request, so that the request's rejection belongs to an
    // operation already given up. Clearing the status comes last.
    this.cancelOperation();
    this.requester.cancelRequest();
    this.selection.setPreparation(undefined);
  }

  protected async prepare(deviceId: string): Promise<Resolutions> {
    this.selection.setPreparation({ deviceId, status: 'loading' });
    const track = await this.requester.requestVideoTrack({ constraintOptions: { videoDeviceId: deviceId } });
    // The camera is closed even when reading its resolutions fails, and the preparation ends after
    // it has stopped.
    try {
      return getTrackResolutions(track);
    } finally {
      await stopTrack(track);
    }
  }

  protected beforeApply(resolutions: Resolutions): Resolutions {
    return resolutions;
  }

  protected apply(resolutions: Resolutions, deviceId: string): void {
    // The resolutions are set before the status, so that nobody sees a ready camera without them.
    this.selection.setResolutions(resolutions);
    this.selection.setPreparation({ deviceId, status: 'ready' });
  }

  protected override onError({ error, input: deviceId }: { error: unknown; input: string }): void {
    log('failed to prepare second camera', { deviceId, error });
    // This status is what allows acquire to try again for an owner that asks once more.
    this.selection.setPreparation({ deviceId, status: 'failed' });
  }

  protected override onDispose(): void {
    this.cancel();
    runInAction(() => this.owners.clear());
  }

  private get selection() {
    return this.instance.systemDevices.userDevices.videoDeviceSecondCamera;
  }
}

/** Prepares whichever second camera is chosen, while anybody is interested. */
export class SecondCameraPreparationReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const service = this.services.secondCameraPreparationService;
    const { videoDeviceSecondCamera } = this.instance.systemDevices.userDevices;
    // The first run without an owner or a device goes to cancel, which leaves the status empty.
    this.addDisposer(
      watchReaction(
        () => (service.hasOwners() ? videoDeviceSecondCamera.deviceId : undefined),
        (deviceId) => (deviceId ? service.prepareDevice(deviceId) : service.cancel()),
        { fireImmediately: true },
      ),
    );
    return () => service.cancel();
  }
}
