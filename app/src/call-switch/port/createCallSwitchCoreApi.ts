/*
 * Builds the call switch's view of the application out of stores, signals, the notificator and the
 * desktop shell. Many members are passed through unchanged; the others adapt a signature or add a
 * step. The step that matters most is `giveUpStarts`: moving to a stream, starting a group call,
 * closing and quitting first cancel the calls that are still on their way. Nothing is remembered
 * here, so answers come from the stores at the moment of the question.
 */
import type { ShellApi } from '@pelora/shell-bridge';

import type { CallRequest, GroupCallRequest, StreamRequest } from '../../calls';
import { runConnectionCommand, type Notificator, type PromiseSignalizator } from '../../shared';
import type { CallSwitchCoreApi } from '../contracts';
import { subscribeOnIncomingCall, type IncomingCallSources } from './subscribeOnIncomingCall';

/**
 * Taken from the contract, so that a changed signature there is a type error here.
 */
type Operations = Pick<
  CallSwitchCoreApi,
  | 'hangUp'
  | 'callToServerByNumber'
  | 'answerIncomingCall'
  | 'answerAndMaybeMuteMicrophone'
  | 'declineIncomingCall'
  | 'startGroupCall'
>;

export interface CallSwitchDependencies extends IncomingCallSources, Operations {
  appState: { readonly isVisible: boolean };
  appSettingsState: { readonly isAutoAnswer: boolean; readonly isMinimizeOnClose: boolean };
  /** One whose commands need not be awaited. */
  notificator: Notificator;
  shellApi: ShellApi;
  hasCallInProgress: () => boolean;
  /** Of all calls that are on their way. */
  giveUpStarts: () => void;
  hasTemporaryConference: () => boolean;
  hasUserAsOnlyOnlineModerator: (user: string) => boolean;
  moveToStream: (streamId: string) => void;
  signalizatorCallToServerByNumberWithConditionalConfirm: PromiseSignalizator<CallRequest>;
  signalizatorCallToServerByNumberWithFullConfirm: PromiseSignalizator<CallRequest>;
  signalizatorGoToStream: PromiseSignalizator<StreamRequest>;
  signalizatorGroupCall: PromiseSignalizator<GroupCallRequest>;
  signalizatorHangUp: PromiseSignalizator;
}

export function createCallSwitchCoreApi(dependencies: CallSwitchDependencies): CallSwitchCoreApi {
  const { shellApi, appSettingsState, giveUpStarts } = dependencies;
  const { state, executableActions } = dependencies.connectionStateStore;
  const { confirmHangUp, confirmEndCall, confirmStartOutgoingCall } = dependencies.notificator.confirms;

  return {
    hasActiveCall: dependencies.hasCallInProgress,
    // Without a known user the answer is no, and the other two questions are not asked. The double
    // negation keeps an absent user from being returned in place of a boolean.
    hasLastModeratorTemporaryConference() {
      const user = state.getUser();
      return !!user && dependencies.hasUserAsOnlyOnlineModerator(user) && dependencies.hasTemporaryConference();
    },
    // Read inside the function and not taken out beforehand: the value must be current, and an
    // observer must be able to track it.
    hasVisibleWindow: () => dependencies.appState.isVisible,

    hangUp: dependencies.hangUp,
    // Fulfils without a command when there is no conference or no user, so what was to follow can
    // go on. A failed command rejects and stops it.
    async stopConference() {
      const conference = state.getRoomOrTargetRoom();
      const user = state.getUser();
      if (!conference || !user) return;
      await runConnectionCommand(executableActions.stopGroupCallConferenceWhenOfflineModerators, { conference, user })
        .promise;
    },
    callToServerByNumber: dependencies.callToServerByNumber,
    // Starts are given up before the move; otherwise a call that was still waiting, for the camera
    // for example, could come up after the stream was chosen.
    goToStream(streamId) {
      giveUpStarts();
      dependencies.moveToStream(streamId);
    },
    // The order is essential: given up afterwards, the new group call would be among the cancelled
    // ones.
    startGroupCall(request) {
      giveUpStarts();
      return dependencies.startGroupCall(request);
    },
    answerIncomingCall: dependencies.answerIncomingCall,
    answerAndMaybeMuteMicrophone: dependencies.answerAndMaybeMuteMicrophone,
    declineIncomingCall: dependencies.declineIncomingCall,
    focusApp: (options) => shellApi.sendShowWindow(options),
    exitApp() {
      giveUpStarts();
      shellApi.sendQuitApp();
    },
    // The setting decides at the moment of closing between hiding in the tray and quitting. Starts
    // are given up in both cases, so no call comes up behind a hidden window.
    closeWindow() {
      giveUpStarts();
      if (appSettingsState.isMinimizeOnClose) shellApi.sendHideToTray();
      else shellApi.sendQuitApp();
    },

    // The promise is returned because its outcome is the user's answer.
    showConfirmHangUp: () => confirmHangUp.show(),
    showConfirmEndCall: (values) => confirmEndCall.show(values),
    showConfirmOutgoingCall: (values) => confirmStartOutgoingCall.show(values),
    // Hiding has no answer to wait for, so `void` drops the result, as the contract's return type
    // asks.
    hideConfirmHangUp: () => void confirmHangUp.hide(),
    hideConfirmEndCall: () => void confirmEndCall.hide(),
    hideConfirmOutgoingCall: () => void confirmStartOutgoingCall.hide(),

    subscribeOnHangUp: dependencies.signalizatorHangUp.onWaitRequest,
    // The wrapper keeps the shell's own arguments from the handler, which expects none. The
    // shell's return value is passed on as the end of the subscription.
    subscribeOnCloseWindow: (handler) => shellApi.onClosingWindow(() => handler()),
    subscribeOnExitApp: (handler) => shellApi.onQuitApp(() => handler()),
    subscribeOnGoToStream: dependencies.signalizatorGoToStream.onWaitRequest,
    subscribeOnOutgoingCallWithFullConfirm: dependencies.signalizatorCallToServerByNumberWithFullConfirm.onWaitRequest,
    subscribeOnOutgoingCallWithConditionalConfirm:
      dependencies.signalizatorCallToServerByNumberWithConditionalConfirm.onWaitRequest,
    subscribeOnGroupCall: dependencies.signalizatorGroupCall.onWaitRequest,
    subscribeOnIncomingCall: (callback) => subscribeOnIncomingCall(dependencies, callback),
  };
}
