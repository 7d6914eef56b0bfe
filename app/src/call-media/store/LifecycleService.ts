/*
 * Brings the call controls up before the camera controls, and sets `isRunning` last, which is what
 * lets the coordinator's reactions connect. A shutdown clears that flag first and then waits for
 * the services to stop. The two pending promises let simultaneous callers share one operation and
 * keep a start from overtaking a shutdown.
 */
import { noop } from '@pelora/utils';

import { validateBindings } from './bindings';
import { CoordinatorService } from './CoordinatorService';
import { Reporter } from './Reporter';

/** Starts and shuts down the coordinator, as often as asked. All callers share the start or shutdown that is under way. */
export class LifecycleService extends CoordinatorService {
  private readonly reporter = new Reporter(this.coreApi, 'CallMediaCoordinator: LifecycleService', 'lifecycle failed');
  private readonly starts = this.createOperationRelevance();
  private pendingStart?: Promise<void>;
  private pendingShutdown?: Promise<void>;

  async start(): Promise<void> {
    // A loop, because another shutdown may have begun by the time this one has settled. Its
    // failure is left to those who asked for it.
    while (this.pendingShutdown) await this.pendingShutdown.catch(noop);
    if (this.isServiceDestroyed) throw new Error('CallMediaCoordinator is destroyed');
    if (this.instance.isRunning) return;
    if (!this.pendingStart) {
      // Throws before `pendingStart` is set, so a later start checks the bindings afresh.
      validateBindings(this.coreApi);
      this.pendingStart = this.run(this.starts.startOperation());
    }
    await this.pendingStart;
  }

  shutdown(): Promise<void> {
    this.services.callStartService.cancelCallStart();
    // Clearing both fields in `finally` allows a new start or shutdown even after a failed one.
    this.pendingShutdown ??= this.stop().finally(() => {
      this.pendingStart = undefined;
      this.pendingShutdown = undefined;
    });
    return this.pendingShutdown;
  }

  override dispose(): void {
    this.reporter.attempt(() => this.services.cameraControlsService.stop());
    this.services.callControlsService.stop().catch(this.reporter.report);
  }

  private async run(startId: number): Promise<void> {
    try {
      await this.services.callControlsService.start();
      // A shutdown during the await has cancelled this start. It then resolves without setting
      // `isRunning`, and `shutdown` clears `pendingStart` instead.
      if (!this.starts.hasCurrent(startId)) return;
      this.services.cameraControlsService.start();
      this.instance.start();
    } finally {
      if (this.starts.hasCurrent(startId)) this.pendingStart = undefined;
    }
  }

  private async stop(): Promise<void> {
    const { cameraControlsService, callControlsService, secondCameraService } = this.services;
    this.starts.cancelOperations();
    this.instance.stop();
    cameraControlsService.stop();
    await Promise.all([this.pendingStart?.catch(noop), callControlsService.stop(), secondCameraService.stop()]);
  }
}
