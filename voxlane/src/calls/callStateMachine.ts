/*
 * Translates the events of a call and of the server into events for callMachine and offers the
 * outcome as getters and change listeners. The constructor connects the call events; rooms and
 * tokens arrive only after subscribeToApiEvents. What belongs to one state is read through
 * findContext, which gives undefined in the others, while number and startedTimestamp come from
 * the raw facts. The two credential listeners watch state changes and compare with what they saw
 * last.
 */
import type { ApiEvents } from '../bus/apiEvents';
import type { CallEvents } from '../bus/callEvents';
import type { EventSource } from '../bus/eventSet';
import { createConnectorLogger } from '../logger';
import { BaseStateMachine } from '../machines/baseStateMachine';
import type { CallStatus } from '../session/sessionSnapshot';
import type { CallStateContexts } from './callRecord';
import { callMachine, type CallMachineEvent } from './callMachine';

const log = createConnectorLogger('CallManager: CallStateMachine');

/**
 * Both come from one token, and the conference keeps that token's letter case: for a room 'team'
 * it can be 'Team'.
 */
export type InRoomCredentials = { token: string; conferenceForToken: string };

/** Follows the call and what the server says of its room. */
export class CallStateMachine extends BaseStateMachine<typeof callMachine> {
  constructor(events: EventSource<CallEvents>) {
    super(callMachine);
    this.addSubscription(events.on('start-call', (call) => this.send({ type: 'CALL.CONNECTING', ...call })));
    // Sent for every confirmed call. Without the presentation header the state stays
    // 'call:connecting', but the clock of the call starts here.
    this.addSubscription(events.on('confirmed', () => this.send({ type: 'CALL.PRESENTATION_CALL' })));
    this.addSubscription(events.on('end-call', () => this.send({ type: 'CALL.START_DISCONNECT' })));
    this.addSubscription(events.on('ended', () => this.reset()));
    this.addSubscription(events.on('failed', () => this.reset()));
  }

  subscribeToApiEvents(apiEvents: EventSource<ApiEvents>): void {
    this.addSubscription(
      apiEvents.on('enter-room', ({ bearerToken, ...room }) =>
        this.send({ type: 'CALL.ENTER_ROOM', ...room, token: bearerToken }),
      ),
    );
    // The conference need not be the room the call is in: such a token is kept and serves once
    // that room is entered.
    this.addSubscription(
      apiEvents.on('conference:participant-token-issued', ({ jwt, conference, participant }) =>
        this.send({ type: 'CALL.TOKEN_ISSUED', token: jwt, conference, participantName: participant }),
      ),
    );
  }

  override get state(): CallStatus {
    return super.state as CallStatus;
  }

  get isIdle(): boolean {
    return this.state === 'call:idle';
  }

  /**
   * Still true after the answer, as long as no room is entered and the call is no presentation.
   */
  get isConnecting(): boolean {
    return this.state === 'call:connecting';
  }

  get isPresentationCall(): boolean {
    return this.state === 'call:presentationCall';
  }

  get isRoomPendingAuth(): boolean {
    return this.state === 'call:roomPendingAuth';
  }

  get isInPurgatory(): boolean {
    return this.state === 'call:purgatory';
  }

  /**
   * Only without a token for the room: 'p2p1to2' with one counts as 'call:inRoom'.
   */
  get isP2PRoom(): boolean {
    return this.state === 'call:p2pRoom';
  }

  get isDirectP2PRoom(): boolean {
    return this.state === 'call:directP2pRoom';
  }

  get isInRoom(): boolean {
    return this.state === 'call:inRoom';
  }

  get isDisconnecting(): boolean {
    return this.state === 'call:disconnecting';
  }

  /** In a room of any kind, or presenting in a call of its own. */
  get isActive(): boolean {
    return !this.isIdle && !this.isConnecting && !this.isDisconnecting;
  }

  get idleContext() {
    return this.findContext('call:idle');
  }

  get connectingContext() {
    return this.findContext('call:connecting');
  }

  get presentationCallContext() {
    return this.findContext('call:presentationCall');
  }

  get roomPendingAuthContext() {
    return this.findContext('call:roomPendingAuth');
  }

  get purgatoryContext() {
    return this.findContext('call:purgatory');
  }

  get p2pRoomContext() {
    return this.findContext('call:p2pRoom');
  }

  get directP2pRoomContext() {
    return this.findContext('call:directP2pRoom');
  }

  get inRoomContext() {
    return this.findContext('call:inRoom');
  }

  get disconnectingContext() {
    return this.findContext('call:disconnecting');
  }

  /**
   * The clock may run from the answer on, while the state is still 'call:connecting'; the time is
   * given out only once the call is active.
   */
  get startedTimestamp(): number | undefined {
    return this.isActive ? this.context.raw.startedTimestamp : undefined;
  }

  get number(): string | undefined {
    return this.context.raw.number;
  }

  get token(): string | undefined {
    return this.inRoomContext?.token;
  }

  /** Known while the call is being connected only; afterwards it is false. */
  get isCallAnswerer(): boolean {
    return this.connectingContext?.answer === true;
  }

  get isCallInitiator(): boolean {
    return !this.isCallAnswerer;
  }

  getInRoomCredentials(): InRoomCredentials | undefined {
    const context = this.inRoomContext;
    return context && { token: context.token, conferenceForToken: context.conferenceForToken };
  }

  /** Hears of a new token or conference. Entering the room again counts as new. */
  onInRoomCredentialsChange(listener: (credentials: InRoomCredentials) => void): () => void {
    // Starts from what holds now, so credentials already known at this moment are not told.
    let last = this.getInRoomCredentials();
    return this.onStateChange(() => {
      const credentials = this.getInRoomCredentials();
      const hasChanged =
        credentials?.token !== last?.token || credentials?.conferenceForToken !== last?.conferenceForToken;
      // Also set when there are none, so that leaving the room forgets the old ones, and set
      // before the listener runs, so that a state change it causes is compared with the new ones.
      last = credentials;
      if (credentials && hasChanged) listener(credentials);
    });
  }

  onInRoomConferenceForTokenChange(
    listener: (change: Pick<InRoomCredentials, 'conferenceForToken'>) => void,
  ): () => void {
    // A renewed token for the same conference is no change here: from '7 T' to '7 U' nothing is
    // told.
    let last = this.getInRoomCredentials()?.conferenceForToken;
    return this.onStateChange(() => {
      const conferenceForToken = this.getInRoomCredentials()?.conferenceForToken;
      const hasChanged = conferenceForToken !== last;
      last = conferenceForToken;
      if (conferenceForToken !== undefined && hasChanged) listener({ conferenceForToken });
    });
  }

  override send(event: CallMachineEvent): void {
    this.offer(event, (message) => log(`[CallStateMachine] ${message}`));
  }

  /** The server has refused this token: another one of the room takes its place, if there is any. */
  refuseToken(token: string): void {
    // A late refusal of a token no longer in use is dropped, and so is one outside 'call:inRoom',
    // where this.token is undefined.
    if (token === this.token) this.send({ type: 'CALL.TOKEN_REFUSED', token });
  }

  reset(): void {
    this.send({ type: 'CALL.RESET' });
  }

  /**
   * The cast holds only as long as the machine changes its state and context.state together.
   */
  private findContext<Status extends CallStatus>(status: Status): CallStateContexts[Status] | undefined {
    return this.state === status ? (this.context.state as CallStateContexts[Status]) : undefined;
  }
}
