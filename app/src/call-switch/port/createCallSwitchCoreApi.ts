import { createDebugLogger } from '@pelora/features';
import type { ShellApi } from '@pelora/shell-bridge';

import type { CallRequest, GroupCallRequest, StreamRequest } from '../../calls';
import { runCallAction, runConnectionCommand, type Notificator, type PromiseSignalizator } from '../../shared';
import type { CallSwitchCoreApi } from '../contracts';
import { subscribeOnIncomingCall, type IncomingCallSources } from './subscribeOnIncomingCall';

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
  hasCallStartInProgress: () => boolean;
  cancelCallStart: () => Promise<unknown>;
  /** Of a call that waits for the camera's picture. */
  cancelPendingCall: () => void;
  hasTemporaryConference: () => boolean;
  hasUserAsOnlyOnlineModerator: (user: string) => boolean;
  moveToStream: (streamId: string) => void;
  signalizatorCallToServerByNumberWithConditionalConfirm: PromiseSignalizator<CallRequest>;
  signalizatorCallToServerByNumberWithFullConfirm: PromiseSignalizator<CallRequest>;
  signalizatorCancelGroupCall: { offerRequest(): void };
  signalizatorGoToStream: PromiseSignalizator<StreamRequest>;
  signalizatorGroupCall: PromiseSignalizator<GroupCallRequest>;
  signalizatorHangUp: PromiseSignalizator;
}

const logFailedHangUp = createDebugLogger('CallSwitchCoordinatorCoreApi').resolveDebugByMessage('failed to hang up');

export function createCallSwitchCoreApi(dependencies: CallSwitchDependencies): CallSwitchCoreApi {
  const { shellApi, appSettingsState } = dependencies;
  const { state, executableActions } = dependencies.connectionStateStore;
  const { confirmHangUp, confirmEndCall, confirmStartOutgoingCall } = dependencies.notificator.confirms;

  /**
   * Between the attempts of a redial, and while the camera opens, no call is in progress yet. It would take over what the
   * user does next, or come up behind the hidden window.
   */
  function giveUpCallStart() {
    dependencies.cancelPendingCall();
    if (dependencies.hasCallStartInProgress()) dependencies.cancelCallStart().catch(logFailedHangUp);
    if (state.getSystemSnapshot().state === 'system:callReconnecting') {
      runCallAction(executableActions.hangUp).catch(logFailedHangUp);
    }
  }
  const cancelGroupCall = () => dependencies.signalizatorCancelGroupCall.offerRequest();

  return {
    hasActiveCall: dependencies.hasCallInProgress,
    hasLastModeratorTemporaryConference() {
      const user = state.getUser();
      return !!user && dependencies.hasUserAsOnlyOnlineModerator(user) && dependencies.hasTemporaryConference();
    },
    hasVisibleWindow: () => dependencies.appState.isVisible,

    hangUp() {
      cancelGroupCall();
      return dependencies.hangUp();
    },
    async stopConference() {
      const conference = state.getRoomOrTargetRoom();
      const user = state.getUser();
      if (!conference || !user) return;
      await runConnectionCommand(executableActions.stopGroupCallConferenceWhenOfflineModerators, { conference, user })
        .promise;
    },
    callToServerByNumber: dependencies.callToServerByNumber,
    goToStream(streamId) {
      cancelGroupCall();
      giveUpCallStart();
      dependencies.moveToStream(streamId);
    },
    startGroupCall(request) {
      giveUpCallStart();
      return dependencies.startGroupCall(request);
    },
    answerIncomingCall: dependencies.answerIncomingCall,
    answerAndMaybeMuteMicrophone: dependencies.answerAndMaybeMuteMicrophone,
    declineIncomingCall: dependencies.declineIncomingCall,
    focusApp: () => shellApi.sendShowWindow(),
    exitApp() {
      cancelGroupCall();
      shellApi.sendQuitApp();
    },
    closeWindow() {
      cancelGroupCall();
      giveUpCallStart();
      if (appSettingsState.isMinimizeOnClose) shellApi.sendHideToTray();
      else shellApi.sendQuitApp();
    },

    showConfirmHangUp: () => confirmHangUp.show(),
    showConfirmEndCall: (values) => confirmEndCall.show(values),
    showConfirmOutgoingCall: (values) => confirmStartOutgoingCall.show(values),
    hideConfirmHangUp: () => void confirmHangUp.hide(),
    hideConfirmEndCall: () => void confirmEndCall.hide(),
    hideConfirmOutgoingCall: () => void confirmStartOutgoingCall.hide(),

    subscribeOnHangUp: dependencies.signalizatorHangUp.onWaitRequest,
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
