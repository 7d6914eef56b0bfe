/*
 * Turns what the user asks for into requests on signalizators, which other code answers. Calls go
 * through one of two waiters, with conditional or with full confirmation, and links, history items
 * and a requested word reuse these. Rejections of these requests end in the debug log, while a
 * temporary conference passes its rejection on to the caller. Opening a group call is a navigation
 * instead, and a failure there shows a notice.
 */
import { createDebugLogger } from '@pelora/features';

import type { PromiseSignalizator } from '../../shared';
import type {
  CallEntryPoints,
  CallRequest,
  DescribeTemporaryConference,
  GroupCallCreator,
  GroupCallRequest,
  StreamRequest,
} from '../contracts';

export type CallOrchestratorPorts = {
  signalizatorCallToServerByNumberWithConditionalConfirm: PromiseSignalizator<CallRequest>;
  signalizatorCallToServerByNumberWithFullConfirm: PromiseSignalizator<CallRequest>;
  signalizatorGroupCall: PromiseSignalizator<GroupCallRequest>;
  signalizatorGoToStream: PromiseSignalizator<StreamRequest>;
  signalizatorHangUp: PromiseSignalizator;
  hasAllowGroupCall: () => boolean;
  toGroupCall: (numbers: readonly string[]) => void;
  showGroupCallIsNotAvailable: () => void;
  /** Nobody, until the user connection knows its number. */
  getCreator: () => GroupCallCreator | undefined;
  describeTemporaryConference: DescribeTemporaryConference;
  deactivateStream: () => void;
};

/**
 * Makes a handler for `catch`: the error goes to the logger, and the promise that the caller holds
 * resolves.
 */
const logRejection = (name: string) => createDebugLogger(`callOrchestrator: ${name}`);

/** Each wish is posted to its waiter. The call switch answers it, and tells the user what there is to tell. */
export function createCallOrchestrator(ports: CallOrchestratorPorts): CallEntryPoints {
  const callThrough =
    (waiter: PromiseSignalizator<CallRequest>, name: string) => (numberToCall: string, nameCallSource?: string) =>
      waiter.waitRequest({ nameCallSource, numberToCall }).catch(logRejection(name));
  const callWithConditionalConfirm = callThrough(
    ports.signalizatorCallToServerByNumberWithConditionalConfirm,
    'callToServerByNumberWithConditionalConfirm',
  );
  const callWithFullConfirm = callThrough(
    ports.signalizatorCallToServerByNumberWithFullConfirm,
    'callToServerByNumber',
  );

  const navigateToGroupCall = (numbers: readonly string[]) => {
    // The missing permission is thrown inside the `try`, so it ends in the same log and notice as
    // a navigation that throws.
    try {
      if (!ports.hasAllowGroupCall()) throw new Error('Group calls are not allowed');
      ports.toGroupCall(numbers);
    } catch (error) {
      logRejection('navigateToGroupCall')(error);
      ports.showGroupCallIsNotAvailable();
    }
  };
  // Both history entry points share this and differ in the confirmation that `call` asks for,
  // which has no effect on group calls.
  const callHistoryItemBy =
    (call: typeof callWithFullConfirm): CallEntryPoints['callToServerByHistoryItem'] =>
    async ({ isGroupCall, numberToCall, groupCallNumbers }, { nameCallSource }) => {
      // An item that lacks what its kind needs does nothing: a group call with an empty list
      // doesn't fall back to its `numberToCall`.
      if (isGroupCall && groupCallNumbers?.length) navigateToGroupCall(groupCallNumbers);
      else if (!isGroupCall && numberToCall) await call(numberToCall, nameCallSource);
    };

  return {
    callToServerByNumberWithConditionalConfirm: callWithConditionalConfirm,
    callToServerByLink: (link) =>
      ports.signalizatorCallToServerByNumberWithConditionalConfirm
        .waitRequest({ numberToCall: link, isByLink: true })
        .catch(logRejection('callToServerByLink')),
    callToServerByHistoryItem: callHistoryItemBy(callWithConditionalConfirm),
    callToServerByHistoryItemWithFullConfirmation: callHistoryItemBy(callWithFullConfirm),
    navigateToGroupCall,
    async createTemporaryConferenceAndCall(participants) {
      const creator = ports.getCreator();
      // Without a creator the wish is dropped, and the promise still resolves.
      if (!creator) return;
      const description = ports.describeTemporaryConference({ participants, creator });
      await ports.signalizatorGroupCall.waitRequest({ participants, description, active: true });
    },
    goToStream: (streamId) => ports.signalizatorGoToStream.waitRequest({ streamId }).catch(logRejection('goToStream')),
    requestHangUp: () => ports.signalizatorHangUp.waitRequest().catch(logRejection('hangUp')),
    async acceptRequestedWordToStream(number) {
      // Comes before the call is requested, and nothing here brings the stream back if that
      // request is rejected.
      ports.deactivateStream();
      await callWithConditionalConfirm(number);
    },
  };
}
