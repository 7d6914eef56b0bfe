/*
 * Runs the call reconnect machine and gives it events through `send`, which passes each one to the
 * inherited `offer` with a callback that writes the messages it gets to this connector's log.
 */
import { createConnectorLogger } from '../logger';
import { BaseStateMachine } from '../machines/baseStateMachine';
import {
  type CallReconnectMachineDependencies,
  type CallReconnectMachineEvent,
  createCallReconnectMachine,
} from './callReconnectMachine';

const log = createConnectorLogger('CallReconnectStateMachine');

export class CallReconnectStateMachine extends BaseStateMachine<ReturnType<typeof createCallReconnectMachine>> {
  constructor(dependencies: CallReconnectMachineDependencies) {
    super(createCallReconnectMachine(dependencies));
  }

  override send(event: CallReconnectMachineEvent): void {
    this.offer(event, (message) => log(`[CallReconnectStateMachine] ${message}`));
  }
}
