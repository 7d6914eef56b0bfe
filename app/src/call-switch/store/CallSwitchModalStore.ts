import { Timer } from '@pelora/framework';
import { isAlive, types, type Instance } from 'mobx-state-tree';

import type { CallSwitchModalType, IncomingCallDetails } from '../contracts';
import { SourceTransitionCanceledError, type CallSwitchSource, type WayOut } from './sources';

type State = {
  modalType: CallSwitchModalType;
  source: CallSwitchSource | undefined;
  /** It goes on ringing while another request has its place. */
  ringingCall: IncomingCallDetails | undefined;
  /** The call that is being answered, until it is up or that has failed. New reports of it may come meanwhile. */
  accepted: { incomingNumber: string; wayOut: WayOut } | undefined;
  /** From then on the requester hears from the action, whatever becomes of the source. */
  isSourceRequested: boolean;
  /** The conference is being ended for everyone. */
  isActionInProgress: boolean;
};

/** The one pending request, and the call situation in which it is to be answered. */
export const CallSwitchModalStore = types
  .model('CallSwitchModalStore', { autoAnswerTimer: types.optional(Timer, {}) })
  .volatile((): State => ({
    modalType: 'USER_OUTSIDE_CALL',
    source: undefined,
    ringingCall: undefined,
    accepted: undefined,
    isSourceRequested: false,
    isActionInProgress: false,
  }))
  .views((self) => ({
    get isOutsideCall() {
      return self.modalType === 'USER_OUTSIDE_CALL';
    },
    get incomingCall() {
      return self.source?.type === 'INCOMING_CALL' ? self.source.data : undefined;
    },
  }))
  .views((self) => ({
    /** By which way out the user has accepted the call that is offered. */
    get acceptedWayOut() {
      const { accepted, incomingCall } = self;
      return accepted && accepted.incomingNumber === incomingCall?.incomingNumber ? accepted.wayOut : undefined;
    },
  }))
  .views((self) => ({
    get isAwaitingUserAttention() {
      const type = self.source?.type;
      return type !== undefined && !(self.isOutsideCall && (type === 'CLOSE' || type === 'QUIT'));
    },
    /** In ms; nothing unless the incoming call is going to be answered by itself. */
    get countdownAutoAnswerIncomingCall() {
      const autoAnswer = self.incomingCall?.autoAnswerIncomingCall;
      if (self.isSourceRequested || self.acceptedWayOut) return undefined;
      if (!self.isOutsideCall || !autoAnswer?.isAutoAnswerIncomingCall) return undefined;
      return Math.max(0, autoAnswer.timeoutMsAutoAnswerIncomingCall - self.autoAnswerTimer.elapsedMs);
    },
  }))
  .actions((self) => {
    function restartCountdown() {
      self.autoAnswerTimer.stopTimer();
      if (self.countdownAutoAnswerIncomingCall !== undefined) self.autoAnswerTimer.startTimer();
    }
    function setSource(source: CallSwitchSource | undefined) {
      const waiting = self.isSourceRequested ? undefined : self.source;
      if (waiting && 'reject' in waiting) waiting.reject(new SourceTransitionCanceledError());
      self.source = source;
      self.isSourceRequested = false;
      restartCountdown();
    }
    /** The request is over. A call that still rings is offered again, or nothing could answer or silence it. */
    function dismissSource() {
      setSource(self.ringingCall && { type: 'INCOMING_CALL', data: self.ringingCall });
    }
    return {
      setSource,
      dismissSource,
      /** The end of the ringing drops no other request. */
      setRingingCall(data: IncomingCallDetails | undefined) {
        self.ringingCall = data;
        // The same caller may ring again before the answer to the earlier call has given up.
        if (!data) self.accepted = undefined;
        if (data) setSource({ type: 'INCOMING_CALL', data });
        else if (self.incomingCall) setSource(undefined);
      },
      /** A newer request is never dropped in the place of an older one. */
      dropSource(source: CallSwitchSource) {
        if (self.source === source) dismissSource();
      },
      /** What was asked inside a call is void outside it, and the reverse: no rule may see it under the new type. */
      setModalType(modalType: CallSwitchModalType) {
        const wasOutsideCall = self.isOutsideCall;
        self.modalType = modalType;
        if (wasOutsideCall === self.isOutsideCall) return;
        if (self.incomingCall) restartCountdown();
        // Between two calls, one that rings would be taken by itself in the place of the call that the user has chosen.
        else if (!self.isSourceRequested || wasOutsideCall) dismissSource();
      },
      setAccepted(accepted: State['accepted']) {
        self.accepted = accepted;
        restartCountdown();
      },
      setSourceRequested() {
        self.isSourceRequested = true;
      },
      setActionInProgress(isActionInProgress: boolean) {
        self.isActionInProgress = isActionInProgress;
      },
    };
  })
  .actions((self) => ({
    /** Returns what to call once the call is up or that has failed. */
    accept({ incomingNumber }: IncomingCallDetails, wayOut: WayOut) {
      const accepted = { incomingNumber, wayOut };
      self.setAccepted(accepted);
      return () => {
        if (isAlive(self) && self.accepted === accepted) self.setAccepted(undefined);
      };
    },
  }));

export type CallSwitchModel = Instance<typeof CallSwitchModalStore>;
