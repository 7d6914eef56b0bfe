/*
 * Wires the modal model, the switch action and the reactions into one store and hands out its
 * public API. The reactions turn requests from `coreApi` into the model's pending source. The
 * rules then run the `switchCall` action registered here, or leave the source where it is for a
 * modal to show. The action and the reactions share one context, so both work on the same model
 * and the same port.
 */
import { createDebugLogger } from '@pelora/features';
import { actionOf, reactionOf, Store } from '@pelora/framework';

import type { CallSwitchCoreApi } from '../contracts';
import { CallSwitchModalStore, type CallSwitchModel } from './CallSwitchModalStore';
import { decide } from './decide';
import {
  answerAfterCountdown,
  applyRules,
  drawAttention,
  followCallSituation,
  noticeReturn,
  takeRequests,
} from './reactions';
import { SwitchAction, type CallSwitchContext } from './SwitchAction';

export type CallSwitchConfirmation = ReturnType<typeof createCallSwitchStore>;

const logFailedDecline = createDebugLogger('CallSwitchConfirmation').resolveDebugByMessage('failed to decline');

const toPublicState = (instance: CallSwitchModel) => ({
  getModalType: () => instance.modalType,
  /** The pending request, if it is one that a modal of the call switch answers. */
  getModalSource: () => {
    const { modalType, source } = instance;
    // Says undefined for a source that is settled without a modal: STREAM during a call decides to
    // 'switch' and stays hidden, while INCOMING_CALL decides to 'showModal' and is returned.
    return source && decide(modalType, source).do === 'showModal' ? source : undefined;
  },
  getCountdownAutoAnswerIncomingCall: () => instance.countdownAutoAnswerIncomingCall,
  getAcceptedWayOut: () => instance.acceptedWayOut,
  hasActionInProgress: () => instance.isActionInProgress,
  // A call that still rings takes the place of the dismissed request, so the source after this may
  // be an INCOMING_CALL and not undefined.
  hideModal: () => instance.dismissSource(),
});

/** Answers every request that would end, leave or replace the call. It listens from the moment it is made. */
export function createCallSwitchStore({ coreApi }: { coreApi: CallSwitchCoreApi }) {
  return new Store(() => CallSwitchModalStore.create(), {
    dependencies: { coreApi },
    executableActionFactories: {
      switchCall: (context: CallSwitchContext) => new SwitchAction(context),
      declineIncomingCall: actionOf<CallSwitchContext>(
        () => void coreApi.declineIncomingCall().catch(logFailedDecline),
      ),
    },
    reactions: [
      reactionOf(drawAttention),
      reactionOf(takeRequests),
      reactionOf(noticeReturn),
      reactionOf(followCallSituation),
      (context) => reactionOf(() => applyRules(context, context.executableActions.switchCall))(context),
      reactionOf(answerAfterCountdown),
    ],
    instanceToPublicAPI: toPublicState,
  }).getPublicAPI();
}
