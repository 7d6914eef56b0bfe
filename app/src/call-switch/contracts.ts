import type { CallRequest, GroupCallRequest, StreamRequest } from '../calls';
import type { WaitRequest } from '../shared';

export type CallSwitchModalType = 'LAST_MODERATOR_TEMPORARY_CONFERENCE' | 'USER_IN_CALL' | 'USER_OUTSIDE_CALL';

export interface IncomingCallDetails {
  /** The self view has a picture. */
  isAvailableAnswerIncomingCall: boolean;
  incomingNumber: string;
  /** May be empty. */
  displayName: string;
  contactName?: string;
  sipServerUrl?: string;
  /**
   * The flag alone decides whether the call is answered by itself: the port fills in the timeout,
   * in milliseconds, even when the flag is false.
   */
  autoAnswerIncomingCall: { isAutoAnswerIncomingCall: boolean; timeoutMsAutoAnswerIncomingCall: number };
}

/**
 * Details can be read only after a check of `isAvailable`, so a call that has ended can't be shown
 * by mistake.
 */
export type IncomingCallReport = { isAvailable: true; data: IncomingCallDetails } | { isAvailable: false };

/**
 * Calling the returned function ends the subscription. Without a type argument the handler is
 * called with nothing.
 */
type Subscribe<Value = void> = (handler: (value: Value) => void) => () => void;

/** All that the call switch needs of the application. Its three questions are observable. */
export interface CallSwitchCoreApi {
  hasActiveCall(): boolean;
  hasLastModeratorTemporaryConference(): boolean;
  hasVisibleWindow(): boolean;

  hangUp(): Promise<unknown>;
  stopConference(): Promise<unknown>;
  callToServerByNumber(request: CallRequest): Promise<unknown>;
  goToStream(streamId: string): void;
  startGroupCall(request: GroupCallRequest): Promise<unknown>;
  answerIncomingCall(): Promise<unknown>;
  answerAndMaybeMuteMicrophone(): Promise<unknown>;
  declineIncomingCall(): Promise<unknown>;
  focusApp(options: { isByUser: boolean }): void;
  exitApp(): void;
  closeWindow(): void;

  /** Like the other two, it fulfils for yes, and rejects however else the question goes. */
  showConfirmHangUp(): Promise<unknown>;
  showConfirmEndCall(values: { isUnexpected: boolean }): Promise<unknown>;
  showConfirmOutgoingCall(values: { data: string }): Promise<unknown>;
  hideConfirmHangUp(): void;
  hideConfirmEndCall(): void;
  hideConfirmOutgoingCall(): void;

  subscribeOnHangUp: Subscribe<WaitRequest>;
  subscribeOnCloseWindow: Subscribe;
  subscribeOnExitApp: Subscribe;
  subscribeOnGoToStream: Subscribe<WaitRequest<StreamRequest>>;
  subscribeOnOutgoingCallWithFullConfirm: Subscribe<WaitRequest<CallRequest>>;
  subscribeOnOutgoingCallWithConditionalConfirm: Subscribe<WaitRequest<CallRequest>>;
  subscribeOnGroupCall: Subscribe<WaitRequest<GroupCallRequest>>;
  subscribeOnIncomingCall: Subscribe<IncomingCallReport>;
}
