/*
 * Looks up the headset for the current microphone and starts or stops its synchronizer as the
 * auto-sync switch says. The reaction at the end drives the service: a changed microphone or
 * coordinator leads to selectDevice, a changed switch to setAutoSync. A selection runs in stages,
 * where prepare searches and apply connects, and the headset found is remembered so that the
 * switch can act on it later.
 */
import { StagedOperationService, StoreReaction, watchReaction, type OperationContext } from '@pelora/framework';
import { findSupportedDevice, type FoundHeadset } from '@pelora/hardware-connector';

import type { MediaContext } from '../store/context';
import { createMediaLogger } from '../store/logger';
import { createHardwareSynchronizer } from './createHardwareSynchronizer';

const log = createMediaLogger('HardwareSynchronizationService');

type Microphone = { deviceLabel: string | undefined; isFakeMic: boolean };
type Selection = Microphone & { stopping: Promise<void> };

/** Finds the headset that the chosen microphone belongs to, and connects it unless the user has switched that off. */
export class HardwareSynchronizationService extends StagedOperationService<
  MediaContext,
  Selection,
  FoundHeadset | undefined,
  FoundHeadset
> {
  private readonly synchronizer = createHardwareSynchronizer({
    hardwareInteraction: this.services.hardwareInteractionService,
    userMediaStore: this.instance.userMedia,
  });
  private currentDevice: FoundHeadset | undefined;
  /** The switch is being set to what is remembered of a headset, which is no wish of the user's. */
  private isUpdatingAutoSync = false;

  /**
   * The old headset is forgotten at once, so the switch can't restart it while the search runs.
   * Stopping also begins here, before the operation does, and prepare waits for it.
   */
  async selectDevice(microphone: Microphone): Promise<void> {
    this.currentDevice = undefined;
    await this.runOperation({ ...microphone, stopping: this.synchronizer.stop() });
  }

  /**
   * Records the wish under the product name, then carries it out. Without a headset there is
   * nothing to record it for, and while apply sets the switch itself the call is ignored.
   */
  async setAutoSync(isEnabled: boolean): Promise<void> {
    const device = this.currentDevice;
    if (this.isServiceDestroyed || this.isUpdatingAutoSync || !device) return;
    const { productName } = device.hidDevice;
    if (isEnabled) this.status.enableAutoSyncForDevice(productName);
    else this.status.disableAutoSyncForDevice(productName);
    await (isEnabled ? this.synchronizer.start(device) : this.synchronizer.stop());
  }

  /**
   * The old synchronizer has to be down before a new headset is looked for. The cancellation check
   * stands between that wait and the first write to the shared state. No search is made without a
   * coordinator, with a fake microphone, or without a label.
   */
  protected async prepare({ deviceLabel, isFakeMic, stopping }: Selection, context: OperationContext) {
    await stopping;
    context.checkCancellation();
    this.status.setSupportedHardware(false);
    const isWanted = this.services.hardwareInteractionService.hasEnabled() && !isFakeMic;
    return isWanted && deviceLabel ? findSupportedDevice(deviceLabel) : undefined;
  }

  protected beforeApply(found: FoundHeadset | undefined) {
    return found;
  }

  protected async apply(found: FoundHeadset): Promise<void> {
    this.currentDevice = found;
    this.status.setSupportedHardware(true);
    // Setting the switch can set off the reaction below, which calls setAutoSync. The flag makes
    // that call return early; otherwise a remembered value would be saved as a new wish, and the
    // synchronizer started or stopped from two places.
    this.isUpdatingAutoSync = true;
    this.status.setAutoSync(!this.status.hasDeviceWithoutAutoSync(found.hidDevice.productName));
    this.isUpdatingAutoSync = false;
    if (this.status.isActiveAutoSync) await this.synchronizer.start(found);
  }

  protected override onError({ error }: { error: unknown }): void {
    log('failed to resolve supported hardware', error);
    this.status.setSupportedHardware(false);
  }

  protected override onDispose(): void {
    this.currentDevice = undefined;
    void this.synchronizer.stop();
  }

  private get status() {
    return this.instance.userMedia.supportedHardwareActions;
  }
}

/** A headset is looked for only while somebody is there to take its commands. */
export class HardwareSyncReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const { userMedia, systemDevices } = this.instance;
    const { hardwareInteractionService, hardwareSynchronizationService: service } = this.services;
    const microphone = systemDevices.userDevices.audioInputDevice;

    // Whether a coordinator is bound is read inside the tracked function, so binding one starts a
    // search, and unbinding empties the label and stops the headset. The object is new on each
    // run; comparing its contents avoids a needless stop and search when neither value has
    // changed.
    this.addDisposer(
      watchReaction(
        () => ({
          deviceLabel: hardwareInteractionService.hasEnabled() ? microphone.deviceLabel : undefined,
          isFakeMic: userMedia.isFakeMic,
        }),
        (selection) => void service.selectDevice(selection),
        { compare: 'structural', fireImmediately: true },
      ),
    );
    return watchReaction(
      () => userMedia.supportedHardwareActions.isActiveAutoSync,
      (isEnabled) => void service.setAutoSync(isEnabled),
    );
  }
}
