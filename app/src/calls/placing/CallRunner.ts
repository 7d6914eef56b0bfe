import { CancelableRequest } from '@pelora/async';
import { isSameServerOrigin } from '@pelora/auth-service';
import { createDebugLogger } from '@pelora/features';
import { PURGATORY_ROOM } from '@pelora/voxlane';
import { when } from 'mobx';

import type { CallMediaCoordinator } from '../../call-media';
import type { ConnectionState } from '../../connection';
import { executeAction, isCancellation, isSameNumber, type Notificator, runCallAction, tellOnce } from '../../shared';
import type { CallMarks } from '../callMarks';
import type { Connections, DialedCall, KindOfCall } from '../contracts';

export type CallRunnerPorts = {
  dialed: DialedCall;
  /** Of the current profile. */
  getSipServerUrl: () => string | undefined;
  connections: Connections;
  marks: CallMarks;
  getCoordinator: () => CallMediaCoordinator;
  getKindOfCall: () => KindOfCall;
  hasCallStartInProgress: () => boolean;
  hasCallInProgress: () => boolean;
  hasVideoTrack: () => boolean;
  signalizatorCancelGroupCall: { offerRequest(): void };
  callErrors: Notificator['call']['errors'];
  connectionErrors: Pick<
    Notificator['connection']['errors'],
    'wsConnectionFailed' | 'connectServerFailed' | 'connectServerFailedByLink'
  >;
};

const MEDIA_STREAM_TIMEOUT = 5000;

const debug = createDebugLogger('CommonConnectionState');

const giveUp = (hangUp: ConnectionState['executableActions']['hangUp']) =>
  void runCallAction(hangUp).catch(debug.resolveDebugByMessage('failed to give up a call'));

const isForAccount = (kind: KindOfCall) => kind.isPossibleCall && kind.kind === 'authorizedUser';

const isDeclined = (error: unknown) => error instanceof Error && error.message === 'action canceled';

/** Places a call over the connection that suits what is dialled. Whether another call is in the way is not its question. */
export class CallRunner {
  private latest: { number: string; serverUrl?: string; pin?: string } | undefined;
  private stopWaiting = () => {};
  private readonly videoTrackWait = new CancelableRequest(() => this.waitForVideoTrack(), {
    moduleName: 'waitIsAvailableMediaStreamRequester',
    afterCancelRequest: () => this.stopWaiting(),
  });
  private readonly callAction = new CancelableRequest(async (asked: KindOfCall) => {
    const kind = this.ports.getKindOfCall();
    // The server would take the user for a guest.
    if (isForAccount(asked) && !isForAccount(kind)) throw new Error('The account has lost its connection');
    await this.place(kind);
  });

  constructor(private readonly ports: CallRunnerPorts) {}

  /** Rejects only while another call is being started. Why a call can't be placed is told to the user. */
  callToServerByNumber = async (value: string): Promise<void> => {
    this.clearTheWay();
    this.cancel();
    this.ports.dialed.setDialedValue(value);
    const kind = this.ports.getKindOfCall();
    if (!kind.isPossibleCall) {
      await this.reportCallNotPossible();
      return;
    }
    this.ports.marks.start();
    try {
      await this.videoTrackWait.request();
      await this.callAction.request(kind);
    } catch (error) {
      if (!isCancellation(error) && !isDeclined(error)) await this.reportCallNotPossible(error);
    }
  };

  /** The same at once: the camera isn't waited for, and an earlier run goes on. */
  callBackMissedCall = async (number: string): Promise<void> => {
    this.clearTheWay();
    this.ports.dialed.setDialedValue(number);
    try {
      await this.place(this.ports.getKindOfCall());
    } catch (error) {
      if (isCancellation(error)) return;
      debug('call failed', error);
      await tellOnce(error, () => this.ports.callErrors.callIsNotAvailable.show());
    }
  };

  /**
   * What was dialled with this very number at this very server, also for a call that is placed again or comes back from
   * there. Nobody else's gets it: any caller can claim to be a waiting room.
   */
  getDialedPin = (call: Pick<ConnectionState['state'], 'getNumber' | 'getSipServerUrl'>): string | undefined => {
    const { number, serverUrl, pin } = this.latest ?? {};
    return isSameNumber(number, call.getNumber()) && isSameServerOrigin(serverUrl, call.getSipServerUrl())
      ? pin
      : undefined;
  };

  /** A call that the coordinator has taken already goes on. */
  cancel(): void {
    this.callAction.cancelRequest();
    this.videoTrackWait.cancelRequest();
    this.ports.marks.stop();
  }

  /** The camera that opens for a call, the call that starts, and the group call that the server prepares. */
  giveUpNewCalls = (): void => {
    this.cancel();
    this.ports.signalizatorCancelGroupCall.offerRequest();
    if (this.ports.hasCallStartInProgress()) giveUp(this.ports.getCoordinator().executableActions.hangUpCall);
  };

  /**
   * Also the broken call that is placed again. Each of them would take over what the user does next, or come up behind the
   * hidden window.
   */
  giveUpStarts = (): void => {
    this.giveUpNewCalls();
    this.giveUpRedial();
  };

  private clearTheWay(): void {
    const { callErrors, connectionErrors } = this.ports;
    void callErrors.hideAll();
    // Of an earlier call to another server, which has no connection that could take them back.
    void connectionErrors.wsConnectionFailed.hide();
    void connectionErrors.connectServerFailed.hide();
    void connectionErrors.connectServerFailedByLink.hide();
    if (this.ports.hasCallStartInProgress()) throw new Error('Call is already in progress');
    this.ports.signalizatorCancelGroupCall.offerRequest();
  }

  private async waitForVideoTrack(): Promise<void> {
    const wait = when(this.ports.hasVideoTrack, { timeout: MEDIA_STREAM_TIMEOUT });
    this.stopWaiting = wait.cancel;
    await wait.catch((cause: unknown) => {
      throw new Error('Media stream availability timeout', { cause });
    });
  }

  private async place(kind: KindOfCall): Promise<void> {
    if (!kind.isPossibleCall) throw new Error(`incorrect kind of call: ${JSON.stringify(kind)}`);
    const { dialed, connections, getCoordinator } = this.ports;
    const isOwnServer = isForAccount(kind);
    const connectionKind = isOwnServer ? 'user' : 'session';
    // An address alone leads into the server's waiting room, where a PIN chooses the conference.
    const conference = dialed.isDialedUrlOrIpOnly ? PURGATORY_ROOM : dialed.conference;
    if (!conference) throw new Error(`Not enough data to call: ${connectionKind}ConferenceDialedNumber`);

    const serverUrl = dialed.sipServerUrl || this.ports.getSipServerUrl();
    this.latest = { number: conference, serverUrl, pin: dialed.pin?.trim() };
    debug(isOwnServer ? 'callToServerFromUserSipConnector' : 'connectAndCallToServerFromSessionSipConnector');
    const { callToServer, connectAndCallToServer } = getCoordinator().executableActions;
    const connection = connections[connectionKind].require();
    if (!isOwnServer) this.giveUpRedial();
    await executeAction(isOwnServer ? callToServer : connectAndCallToServer, { connection, conference });
  }

  /** A broken call that is being placed again would come back beside the new one. */
  private giveUpRedial(): void {
    const { state, executableActions } = this.ports.connections.user.require();
    if (state.hasRedial()) giveUp(executableActions.hangUp);
  }

  private async reportCallNotPossible(error?: unknown): Promise<void> {
    const reason = this.findReason();
    debug(reason, error);
    await tellOnce(error, () => this.ports.callErrors[reason].show());
  }

  private findReason() {
    const { getKindOfCall, hasVideoTrack, hasCallInProgress } = this.ports;
    if (!getKindOfCall().isPossibleCall) return 'callIsNotAvailable';
    if (!hasVideoTrack()) return 'mediaStreamInitiationIsNotFinished';
    return hasCallInProgress() ? 'youHaveActiveCall' : 'callIsNotAvailable';
  }
}
