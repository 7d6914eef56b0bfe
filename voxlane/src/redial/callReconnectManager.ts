import type { CallEnd } from '../bus/callEvents';
import { CALL_RECONNECT_EVENT_NAMES, type CallReconnectEvents } from '../bus/callReconnectEvents';
import { EventSet } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { createConnectorLogger } from '../logger';
import type { CallReconnectStatus } from '../session/sessionSnapshot';
import type { CallReconnectParameters } from './callReconnectMachine';
import type { CallReconnectOptions } from './callReconnectOptions';
import { type CallReconnectManagers, CallReconnectRuntime } from './callReconnectRuntime';
import { CallReconnectStateMachine } from './callReconnectStateMachine';
import { RedialClock } from './redialClock';

const log = createConnectorLogger('CallReconnectManager');

/** No call is watched or placed again. */
const RESTING: readonly CallReconnectStatus[] = ['idle', 'limitReached', 'errorTerminal'];

const REFUSALS: readonly CallEnd['cause'][] = ['Busy', 'Rejected'];

/** Clients decline with it. This side's own withdrawal of a call has ended it before that answer comes. */
const REQUEST_TERMINATED = 487;

/** A clear no of the other side. */
function isRefusal({ originator, cause, message }: CallEnd): boolean {
  if (originator !== 'remote') return false;
  const isDeclined = message !== null && 'status_code' in message && message.status_code === REQUEST_TERMINATED;
  return isDeclined || REFUSALS.includes(cause);
}

/** Places a call again that the network has broken, for as long as it is armed. */
export class CallReconnectManager extends EventsFacade<CallReconnectEvents> {
  readonly stateMachine: CallReconnectStateMachine;
  private readonly runtime: CallReconnectRuntime;
  private readonly clock = new RedialClock(() => this.giveUp());
  private readonly subscriptions: (() => void)[];

  constructor(
    private readonly managers: CallReconnectManagers,
    options: CallReconnectOptions = {},
  ) {
    super(new EventSet(CALL_RECONNECT_EVENT_NAMES));
    this.runtime = new CallReconnectRuntime(managers, options, this.emitSafely);
    this.stateMachine = new CallReconnectStateMachine(this.runtime);
    this.stateMachine.onStateChange((state) => {
      if (RESTING.includes(state)) {
        this.stopWatches();
        return;
      }
      this.runtime.sleepWatch.start();
      if (state === 'armed') this.clock.handleUp();
      else this.clock.handleBroken();
    });

    const { callManager, connectionManager } = managers;
    const handleConnected = () => this.stateMachine.send({ type: 'CONN.CONNECTED' });
    this.subscriptions = [
      callManager.on('failed', (event) => this.classifyEnd(event)),
      callManager.on('ended', (event) => this.classifyEnd(event)),
      callManager.on('end-call', () => this.stateMachine.send({ type: 'CALL.ENDED' })),
      connectionManager.on('connected', handleConnected),
      connectionManager.on('registered', handleConnected),
      connectionManager.on('disconnected', () => this.stateMachine.send({ type: 'CONN.DISCONNECTED' })),
    ];
  }

  get state(): CallReconnectStatus {
    return this.stateMachine.state;
  }

  /** True from the arming on, also while the call is well. */
  get isReconnecting(): boolean {
    return this.state !== 'idle';
  }

  /** From now on a broken call is placed again. A spectator's isn't, since that one receives in another way. */
  arm(parameters: CallReconnectParameters): void {
    log('arm');
    if (this.managers.callManager.hasSpectator()) this.emitSafely('cancelled', { reason: 'spectator-role' });
    else this.stateMachine.send({ type: 'RECONNECT.ARM', parameters });
  }

  disarm(reason = 'disarm'): void {
    log('disarm', { reason });
    this.stateMachine.send({ type: 'RECONNECT.DISARM', reason });
  }

  /** Begins a new series after one that was given up. */
  forceReconnect(): void {
    log('forceReconnect');
    this.stateMachine.send({ type: 'RECONNECT.FORCE' });
  }

  cancelCurrentAttempt(): void {
    log('cancelCurrentAttempt');
    this.runtime.cancelAll();
  }

  stop(): void {
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
    this.runtime.cancelAll();
    this.stopWatches();
    this.stateMachine.stop();
  }

  private stopWatches(): void {
    this.runtime.sleepWatch.stop();
    this.clock.stop();
  }

  /** The server may have taken the call and said nothing more, and it would ring there for ever. */
  private giveUp(): void {
    const isCalling = this.state === 'attempting';
    this.stateMachine.send({ type: 'RECONNECT.EXPIRE' });
    if (isCalling) this.managers.callManager.endCall().catch(log.resolveDebugByMessage('giveUp: endCall failed'));
  }

  /**
   * While a call is being placed again, its failure is that attempt's own; only a clear no of the other side ends all. One
   * that a long sleep has broken is over, and so is one that has been broken, on and off, for too long.
   */
  private classifyEnd(event: CallEnd): void {
    if (this.state === 'attempting' && !isRefusal(event)) return;
    const isTooLate = this.clock.hasExpired || this.runtime.sleepWatch.hasSleptLong();
    const isBroken = this.state === 'armed' && this.runtime.isNetworkFailure(event) && !isTooLate;
    this.stateMachine.send({ type: isBroken ? 'CALL.FAILED' : 'CALL.ENDED', event });
    this.emitSafely('termination-classified', { decision: isBroken ? 'redial' : 'finish', event });
  }

  /** A broken listener must not end the machine, which most of these events come from. */
  private emitSafely: EventSet<CallReconnectEvents>['trigger'] = (name, ...payload) => {
    try {
      this.events.trigger(name, ...payload);
    } catch (error) {
      log(`a listener of "${name}" failed`, error);
    }
  };
}
