/*
 * Connects the core API with the model in both directions. Requests and changes of the call
 * situation are written into the model, and the other reactions watch the model to focus the app,
 * ask a question, run the switch or answer a call. Apart from the question that is open, they
 * share no state but the model, so a request and a change of the situation meet there.
 */
import { runCleanups } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { reactOnTrue } from '@pelora/framework';
import { noop } from '@pelora/utils';
import { compareShallow, reaction } from 'mobx';

import type { CallSwitchCoreApi, CallSwitchModalType } from '../contracts';
import { decide, type Question } from './decide';
import type { CallSwitchSource } from './sources';
import type { CallSwitchContext, SwitchAction } from './SwitchAction';

const debug = createDebugLogger('CallSwitchConfirmation');

export function drawAttention({ instance, dependencies: { coreApi } }: CallSwitchContext) {
  return reactOnTrue(
    () => instance.isAwaitingUserAttention,
    () => {
      // CLOSE and QUIT get here during a call, since outside one they do not count as awaiting
      // attention.
      const type = instance.source?.type;
      // "Quit" is in the tray's menu too, and "Close" in the taskbar's.
      coreApi.focusApp({ isByUser: type === 'QUIT' || type === 'CLOSE' });
    },
  );
}

export function takeRequests({ instance, dependencies: { coreApi } }: CallSwitchContext) {
  // Actions of a mobx-state-tree model are bound to it, so this one can be taken off. Spreading a
  // request below brings its `resolve` and `reject` into the source, by which the requester hears
  // of the outcome.
  const { setSource } = instance;
  const ends = [
    coreApi.subscribeOnHangUp((request) => setSource({ type: 'HANG_UP', ...request })),
    coreApi.subscribeOnCloseWindow(() => setSource({ type: 'CLOSE' })),
    coreApi.subscribeOnExitApp(() => setSource({ type: 'QUIT' })),
    coreApi.subscribeOnGoToStream((request) => setSource({ type: 'STREAM', ...request })),
    coreApi.subscribeOnOutgoingCallWithFullConfirm((request) =>
      setSource({ type: 'OUTGOING_CALL_WITH_FULL_CONFIRM', ...request }),
    ),
    coreApi.subscribeOnOutgoingCallWithConditionalConfirm((request) =>
      setSource({ type: 'OUTGOING_CALL_WITH_CONDITIONAL_CONFIRM', ...request }),
    ),
    coreApi.subscribeOnGroupCall((request) => setSource({ type: 'GROUP_OUTGOING_CALL', ...request })),
    coreApi.subscribeOnIncomingCall((report) => instance.setRingingCall(report.isAvailable ? report.data : undefined)),
  ];
  return () => runCleanups(ends, 'Failed to end the subscriptions of the call switch');
}

/** A closed window offers no call, which would be taken behind it by itself. Only its return ends the request. */
export function noticeReturn({ instance, dependencies: { coreApi } }: CallSwitchContext) {
  return reactOnTrue(
    () => coreApi.hasVisibleWindow(),
    () => instance.isOutsideCall && instance.source?.type === 'CLOSE' && instance.dismissSource(),
  );
}

export function followCallSituation({ instance, dependencies: { coreApi } }: CallSwitchContext) {
  const getModalType = (): CallSwitchModalType => {
    // Asked first, because a call can be active at the same time, and 'USER_IN_CALL' would then
    // hide the choice between ending and leaving.
    if (coreApi.hasLastModeratorTemporaryConference()) return 'LAST_MODERATOR_TEMPORARY_CONFERENCE';
    return coreApi.hasActiveCall() ? 'USER_IN_CALL' : 'USER_OUTSIDE_CALL';
  };
  // The model starts as 'USER_OUTSIDE_CALL', so a store that is made during a call would keep that
  // wrong type without the immediate run.
  return reaction(getModalType, (modalType) => instance.setModalType(modalType), { fireImmediately: true });
}

function ask(question: Question, source: CallSwitchSource, coreApi: CallSwitchCoreApi) {
  if (question === 'hangUp') return { answer: coreApi.showConfirmHangUp(), hide: () => coreApi.hideConfirmHangUp() };
  if (question === 'endCall') {
    const isUnexpected = source.type === 'OUTGOING_CALL_WITH_CONDITIONAL_CONFIRM' && source.data.isByLink === true;
    return { answer: coreApi.showConfirmEndCall({ isUnexpected }), hide: () => coreApi.hideConfirmEndCall() };
  }
  const call = source.type === 'OUTGOING_CALL_WITH_FULL_CONFIRM' ? source.data : undefined;
  // The name goes before the number, and what follows '#' is not shown: '3002#4711' without a name
  // is asked about as '3002'.
  return {
    answer: coreApi.showConfirmOutgoingCall({ data: call?.nameCallSource ?? call?.numberToCall.split('#')[0] ?? '' }),
    hide: () => coreApi.hideConfirmOutgoingCall(),
  };
}

/** Settles each request that needs no modal of the call switch: at once, or after a question. */
export function applyRules({ instance, dependencies: { coreApi } }: CallSwitchContext, switchCall: SwitchAction) {
  // Takes back the open question; `noop` means that none is open. Its identity also tells a late
  // answer whether it still counts.
  let withdrawQuestion: () => void = noop;

  function confirm(question: Question, source: CallSwitchSource, onAgreed: () => void) {
    const { answer, hide } = ask(question, source, coreApi);
    // The variable is reset before hiding, so an answer that the hiding itself brings about is
    // ignored.
    const withdraw = () => {
      withdrawQuestion = noop;
      hide();
    };
    // An answer counts while its own `withdraw` is the current one. Once a second question has
    // replaced the first, an answer to the first does nothing and the second stays open.
    const unlessWithdrawn = (act: () => void) => () => {
      if (withdrawQuestion !== withdraw) return;
      withdrawQuestion = noop;
      act();
    };
    withdrawQuestion = withdraw;
    // A rejected answer means no: the request is dismissed, which also rejects a requester that is
    // still waiting.
    answer.then(
      unlessWithdrawn(onAgreed),
      unlessWithdrawn(() => instance.dismissSource()),
    );
  }

  // 'showModal' does nothing here and leaves the source to the modal. A 'wait' while nobody rings
  // also leaves it pending, until something replaces or dismisses it.
  function settle(source: CallSwitchSource) {
    const decision = decide(instance.modalType, source);
    if (decision.do === 'switch') {
      const run = () => switchCall.execute(decision.wayOut);
      if (decision.ask) confirm(decision.ask, source, run);
      else run();
    } else if (decision.do === 'closeWindow' || decision.do === 'exitApp') {
      // The decision's name is also the name of the port's method, so the two have to be renamed
      // together.
      coreApi[decision.do]();
    } else if (decision.do === 'wait' && instance.ringingCall) {
      // Nothing is left to hang up: the button was pressed once too often.
      instance.dismissSource();
    }
  }

  // The modal type is watched too, because the same request can need another treatment: a STREAM
  // shown in the last moderator's modal becomes the 'endCall' question once the type is
  // 'USER_IN_CALL'.
  const stop = reaction(
    () => ({ source: instance.source, modalType: instance.modalType }),
    ({ source }) => {
      // The open question belonged to the earlier source or situation, and settling may open
      // another.
      withdrawQuestion();
      // A moderator who is leaving may count as an ordinary participant for a moment, and has answered already.
      if (source && !instance.isSourceRequested) settle(source);
    },
    { equals: compareShallow },
  );
  return () => {
    stop();
    withdrawQuestion();
  };
}

export function answerAfterCountdown({ instance, dependencies: { coreApi } }: CallSwitchContext) {
  // Compared with 0 exactly, as undefined means that no countdown runs.
  return reactOnTrue(
    () => instance.countdownAutoAnswerIncomingCall === 0,
    () => {
      const { incomingCall } = instance;
      if (!incomingCall) return;
      // This flag outlasts `endAccepting`. After a failed answer the countdown therefore stays
      // undefined, and the call is not taken by itself again until a source is set anew.
      instance.setSourceRequested();
      const endAccepting = instance.accept(incomingCall, 'none');
      void coreApi
        .answerAndMaybeMuteMicrophone()
        .catch(debug.resolveDebugByMessage('automatic answer failed'))
        .finally(endAccepting);
    },
  );
}
