import type { AbortableRequest } from '@pelora/async';
import { AsyncExecutableAction } from '@pelora/framework';
import { noop } from '@pelora/utils';

import type { CallSwitchCoreApi } from '../contracts';
import type { CallSwitchModel } from './CallSwitchModalStore';
import { decide } from './decide';
import type { CallSwitchSource, WayOut } from './sources';

export type CallSwitchContext = { instance: CallSwitchModel; dependencies: { coreApi: CallSwitchCoreApi } };

function fulfil(source: CallSwitchSource, coreApi: CallSwitchCoreApi): unknown {
  switch (source.type) {
    case 'QUIT':
      return coreApi.exitApp();
    case 'STREAM':
      return coreApi.goToStream(source.data.streamId);
    case 'OUTGOING_CALL_WITH_FULL_CONFIRM':
    case 'OUTGOING_CALL_WITH_CONDITIONAL_CONFIRM':
      return coreApi.callToServerByNumber(source.data);
    case 'GROUP_OUTGOING_CALL':
      return coreApi.startGroupCall(source.data);
    case 'INCOMING_CALL':
      return coreApi.answerIncomingCall();
    default:
      // Like the red button, closing the window in a call only ends the call.
      return undefined;
  }
}

/** Carries out the pending request, and tells its requester how that went. */
export class SwitchAction extends AsyncExecutableAction<CallSwitchContext, WayOut> {
  private readonly running = new Set<CallSwitchSource>();

  override canExecute(wayOut: WayOut): boolean {
    const { source, incomingCall, acceptedWayOut, isActionInProgress } = this.instance;
    if (!source || this.running.has(source) || acceptedWayOut) return false;
    if (incomingCall?.isAvailableAnswerIncomingCall === false) return false;
    return wayOut !== 'stopConference' || !isActionInProgress;
  }

  protected run(wayOut: WayOut): AbortableRequest<void> {
    // Taken now: the hang-up drops it.
    const { source } = this.instance;
    return { promise: source ? this.carryOut(source, wayOut) : Promise.resolve(), abort: noop };
  }

  /** Somebody else may have begun to ring during the hang-up, and the user has not agreed to talk to them. */
  private hasOtherCaller(source: CallSwitchSource): boolean {
    if (source.type !== 'INCOMING_CALL') return false;
    const { ringingCall } = this.instance;
    return ringingCall !== undefined && ringingCall.incomingNumber !== source.data.incomingNumber;
  }

  private async carryOut(source: CallSwitchSource, wayOut: WayOut): Promise<void> {
    const { coreApi } = this.dependencies;
    const requester = 'resolve' in source ? source : undefined;
    const endsConference = wayOut === 'stopConference';
    this.running.add(source);
    const endAccepting = source.type === 'INCOMING_CALL' ? this.instance.accept(source.data, wayOut) : noop;
    this.instance.setSourceRequested();
    try {
      if (endsConference) {
        this.instance.setActionInProgress(true);
        await coreApi.stopConference();
      }
      if (wayOut !== 'none') await coreApi.hangUp();
      if (!this.hasOtherCaller(source)) await fulfil(source, coreApi);
      requester?.resolve();
    } catch (error) {
      requester?.reject(error);
      throw error;
    } finally {
      this.running.delete(source);
      endAccepting();
      if (endsConference) this.instance.setActionInProgress(false);
      // A modal stays for another try, and a client that quits takes no more calls.
      const { do: next } = decide(this.instance.modalType, source);
      if (next !== 'showModal' && next !== 'exitApp') this.instance.dropSource(source);
    }
  }
}
