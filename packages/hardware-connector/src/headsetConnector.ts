/*
 * Keeps track of the one headset controller in use and passes the operations on to it. Connecting
 * first lets go of an earlier controller, then builds a new one from the signals and settings of
 * the found device. A failure of the controller reaches the caller through the returned promise.
 */
import type { FoundHeadset } from './findSupportedDevice';
import { HeadsetController, type HeadsetConnectOptions } from './headsetController';
import { hardwareLogger } from './logger';

/** Holds the connection to one headset at most. Without one, every operation but `disconnect` fails. */
export class HeadsetConnector {
  private activeController: HeadsetController | undefined;

  async connect(found: FoundHeadset, options: HeadsetConnectOptions): Promise<void> {
    // A loop, because another `connect` may have set its controller while this one was waiting.
    // Between the last check and the assignment below nothing is awaited, so no second controller
    // slips in.
    while (this.activeController)
      await this.disconnect().catch((error: unknown) => hardwareLogger('disconnect error', error));
    const { bufferConfiguration, getValueFromHidSignal } = found.deviceConfiguration;
    const controller = new HeadsetController({
      device: found.hidDevice,
      signalsConfiguration: found.signalsConfiguration,
      bufferConfiguration,
      getValueFromHidSignal,
    });
    // Set before the wait, so that `disconnect` can reach a controller that is still connecting.
    this.activeController = controller;
    await controller.connect(options);
  }

  async disconnect(): Promise<void> {
    const controller = this.activeController;
    // Cleared before the wait: operations fail from here on, and a second `disconnect` finds
    // nothing to do.
    this.activeController = undefined;
    await controller?.disconnect();
  }

  async setIsLockedToggleMute(isLocked: boolean): Promise<void> {
    this.getController().setIsLockedToggleMute(isLocked);
  }

  async mute(): Promise<void> {
    await this.getController().mute();
  }

  async unmute(): Promise<void> {
    await this.getController().unmute();
  }

  async startRing(): Promise<void> {
    await this.getController().startRing();
  }

  async stopRing(): Promise<void> {
    await this.getController().stopRing();
  }

  async startCall(): Promise<void> {
    await this.getController().startCall();
  }

  async endCall(): Promise<void> {
    await this.getController().endCall();
  }

  private getController(): HeadsetController {
    if (!this.activeController) throw new Error('device is not connected');
    return this.activeController;
  }
}
