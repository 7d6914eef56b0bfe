/*
 * Binds the headset, mirrors the state of the calls to its display and turns its commands into
 * answering, declining or hanging up. A start binds first and then watches the calls; a stop ends
 * the watching and unbinds. The operation ids tell code that resumes after an await whether a stop
 * has come in between.
 */
import { ReactionDisposers, watchReaction } from '@pelora/framework';

import type { HardwareCommand, HardwareDisplayState } from '../../media-devices';
import { runCallMediaCommand } from '../../shared';
import { hangUpAll } from '../calls/hangUpAll';
import { CoordinatorService } from '../store/CoordinatorService';
import { Reporter } from '../store/Reporter';

/** Shows the calls on the headset, and obeys its buttons. */
export class CallControlsService extends CoordinatorService {
  private readonly reporter = new Reporter(
    this.coreApi,
    'CallMediaCoordinator: CallControlsService',
    'call control failed',
  );
  /**
   * An empty object serves as identity: binding, display updates and unbinding all pass this same
   * one.
   */
  private readonly owner = {};
  private readonly observers = new ReactionDisposers();
  private readonly starts = this.createOperationRelevance();
  private isStarted = false;

  /** Fails when somebody else holds the headset. */
  async start(): Promise<void> {
    if (this.isStarted) return;
    const { owner } = this;
    const startId = this.starts.startOperation();
    await runCallMediaCommand(this.mediaActions.bindHardwareCommands, {
      owner,
      onCommand: (command) => void this.obey(command).catch(this.reporter.report),
    });
    // A stop during the binding may have unbound before there was anything to unbind, so the late
    // binding is undone here.
    if (!this.starts.hasCurrent(startId)) {
      await this.unbind();
      return;
    }
    this.isStarted = true;
    // The display state is a new object on every run, hence the shallow comparison. The first
    // state is shown at once, without waiting for a change.
    this.observers.addDisposer(
      watchReaction(
        () => this.getDisplayState(),
        (state) => this.reporter.fire(this.mediaActions.updateHardwareDisplay, { owner, state }),
        { compare: 'shallow', fireImmediately: true },
      ),
    );
  }

  async stop(): Promise<void> {
    // Read before the reset, since the incoming call is cancelled only if the start had completed.
    const wasStarted = this.isStarted;
    this.starts.cancelOperations();
    this.isStarted = false;
    if (wasStarted) this.reporter.attempt(() => this.coreApi.cancelIncomingCall?.());
    this.observers.unsubscribe();
    await this.unbind();
  }

  async hangUp(): Promise<void> {
    if (!this.isStarted) return;
    // Chains are cancelled before the hang-up, so that none carries on with a connection that is
    // being closed.
    this.services.callStartService.cancelBeforeHangUp();
    await hangUpAll(this.coreApi.hangUpConnections, this.reporter.report);
  }

  hasActiveControlState(): boolean {
    return this.coreApi.connections.some(
      ({ state }) => state.hasBusyOutgoingCall() || state.hasCallActive() || state.hasPurgatoryRoom(),
    );
  }

  override dispose(): void {
    void this.stop();
  }

  private getDisplayState(): HardwareDisplayState {
    const { connections, incomingConnection } = this.coreApi;
    return {
      isCallActive: this.hasActiveControlState(),
      isRingActive: incomingConnection.state.hasIncomingAvailable(),
      isLockedToggleMute: connections.some(({ state }) => state.hasOutgoingCallInProgress()),
    };
  }

  private async obey(command: HardwareCommand): Promise<void> {
    if (!this.isStarted || !this.instance.isRunning) return;
    const { state, executableActions } = this.coreApi.incomingConnection;
    // Hanging up needs no ringing call; answer and decline do nothing without one.
    if (command !== 'hangup' && !state.hasIncomingAvailable()) return;
    if (command === 'hangup') await this.hangUp();
    else if (command === 'answer') await this.answer();
    else await runCallMediaCommand(executableActions.declineIncomingCall, undefined);
  }

  private async answer(): Promise<void> {
    // Taken before the pause, so that a stop during it drops the answer.
    const startId = this.starts.getCurrentOperationId();
    // The headset finishes its own event first.
    await Promise.resolve();
    if (this.starts.hasCurrent(startId)) await this.services.incomingCallService.handleHardwareAnswer();
  }

  private unbind(): Promise<void> {
    return runCallMediaCommand(this.mediaActions.unbindHardwareCommands, this.owner).catch(this.reporter.report);
  }
}
