/*
 * Wraps the auto-connector's machine so that callers ask yes-or-no questions and call named
 * methods instead of handling state names and event objects. The questions read the current state,
 * and the methods build an event and pass it to send.
 */
import { createConnectorLogger } from '../logger';
import { BaseStateMachine } from '../machines/baseStateMachine';
import {
  createAutoConnectorMachine,
  type AutoConnectorMachineDependencies,
  type AutoConnectorMachineEvent,
} from './autoConnectorMachine';
import type { AutoConnectParameters } from './autoConnectorStatus';

const log = createConnectorLogger('AutoConnectorManager: AutoConnectorStateMachine');

export class AutoConnectorStateMachine extends BaseStateMachine<ReturnType<typeof createAutoConnectorMachine>> {
  constructor(dependencies: AutoConnectorMachineDependencies) {
    super(createAutoConnectorMachine(dependencies));
  }

  get isInIdleState(): boolean {
    return this.state === 'idle';
  }

  get isInConnectedMonitoringState(): boolean {
    return this.state === 'connectedMonitoring';
  }

  get isInWaitingBeforeRetryState(): boolean {
    return this.state === 'waitingBeforeRetry';
  }

  /**
   * The named methods come through here as well, so whatever offer reports about an event is
   * logged under this class's name.
   */
  override send(event: AutoConnectorMachineEvent): void {
    this.offer(event, (message) => log(`[AutoConnectorStateMachine] ${message}`));
  }

  toStop(): void {
    this.send({ type: 'AUTO.STOP' });
  }

  toRestart(parameters: AutoConnectParameters): void {
    this.send({ type: 'AUTO.RESTART', parameters });
  }

  toTelephonyResultStillConnected(): void {
    this.send({ type: 'TELEPHONY.RESULT', outcome: 'stillConnected' });
  }
}
