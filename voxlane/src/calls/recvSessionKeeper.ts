/*
 * Runs the spectator's receive session and reports its start, end and quality on the call's bus.
 * `start` takes the room's credentials, replaces the previous session, feeds the tracks to the
 * remote streams and, once connected, follows changes of conference. Since a session can be
 * replaced during any wait, results are checked against the current one before they count. A real
 * failure ends the call, whereas a superseded start merely gives a negative result.
 */
import type { CallEvents, EffectiveQuality, RecvQuality } from '../bus/callEvents';
import type { EventSet } from '../bus/eventSet';
import { createConnectorLogger } from '../logger';
import { OfferRefusal } from '../tools/sendOffer';
import type { CallStateMachine } from './callStateMachine';
import { RecvSession, resolveEffectiveQuality, type SendRecvOffer } from './recvSession';
import type { RemoteStreamsKeeper } from './remoteStreamsKeeper';

const log = createConnectorLogger('CallManager');

type Owner = {
  events: EventSet<CallEvents>;
  stateMachine: CallStateMachine;
  remoteStreams: RemoteStreamsKeeper;
  sendOffer: SendRecvOffer;
  getPcConfig: () => RTCConfiguration | undefined;
  /** Ends the call for this error. */
  fail: (error: unknown) => Promise<void>;
};

type Settings = { audioChannel: string; quality: RecvQuality };
/**
 * `session` is missing when there were no credentials or when the start was overtaken by another
 * start or a stop.
 */
type StartResult = { session?: RecvSession; callResult: boolean };
/** A silent start or stop only exchanges the session, which nobody has to know. */
type Silence = { silent?: boolean };

/** The spectator's receive session: at most one at a time. What comes of one that was given up counts no more. */
export class RecvSessionKeeper {
  private recvSession: RecvSession | undefined;
  /**
   * Does nothing until a session is started, so `stop` can call it without a check.
   */
  private disposeRecvSessionTrackListener = () => {};
  private disposeInRoomCredentialsListener = () => {};

  constructor(private readonly owner: Owner) {}

  get session(): RecvSession | undefined {
    return this.recvSession;
  }

  async start(settings: Settings, { silent = false }: Silence = {}): Promise<StartResult> {
    const { events, stateMachine, remoteStreams, getPcConfig } = this.owner;
    this.disposeInRoomCredentialsListener();
    const credentials = stateMachine.getInRoomCredentials();
    // Without credentials nothing is started, and `stop` isn't reached, so a session that already
    // exists isn't closed.
    if (!credentials) return { callResult: false };
    this.stop({ silent });

    const session = new RecvSession({ ...settings, pcConfig: getPcConfig() }, { sendOffer: this.sendOffer });
    // Stored before the first wait, so that a stop or another start in the meantime can close this
    // session and make it recognisable as outdated.
    this.recvSession = session;
    const manager = remoteStreams.recvRemoteStreamsManager;
    const handleTrack = (event: RTCTrackEvent) => remoteStreams.addTrack(manager, event);
    // Attached before the call, because tracks arrive while it is still under way.
    session.peerConnection.addEventListener('track', handleTrack);
    this.disposeRecvSessionTrackListener = () => session.peerConnection.removeEventListener('track', handleTrack);

    try {
      const { conferenceForToken: conferenceNumber, token } = credentials;
      const callResult = await session.call({ conferenceNumber, token });
      // A replaced session must neither announce itself nor follow the conference, even if its
      // call succeeded.
      if (!this.isCurrentRecvSession(session)) {
        log('startRecvSession resolved, but session was overridden or stopped');
        return { callResult: false };
      }
      if (!silent) events.trigger('recv-session-started');
      if (callResult) this.followConference(conferenceNumber);
      return { session, callResult };
    } catch (error) {
      // Being overtaken isn't a failure of the call, so it gives a plain result here and `fail` is
      // left alone.
      if (!this.isCurrentRecvSession(session) || RecvSession.isCanceledError(error)) {
        log('startRecvSession cancelled due to role change or explicit stop');
        return { callResult: false };
      }
      // Closes the session before the call is ended. This stop isn't silent even if the start was,
      // so listeners learn that reception is over.
      this.stop();
      await this.owner.fail(error);
      throw error;
    }
  }

  stop({ silent = false }: Silence = {}): void {
    this.disposeInRoomCredentialsListener();
    this.disposeRecvSessionTrackListener();
    const session = this.recvSession;
    // Cleared before closing: closing rejects the pending `call`, and the waiting `start` then
    // sees that its session is no longer current.
    this.recvSession = undefined;
    session?.close();
    this.owner.remoteStreams.recvRemoteStreamsManager.reset();
    // Told only if there was a session, so repeated stops give one event.
    if (session && !silent) this.owner.events.trigger('recv-session-ended');
  }

  async renegotiate(): Promise<boolean> {
    const credentials = this.owner.stateMachine.getInRoomCredentials();
    if (!credentials || !this.recvSession) return false;
    const { conferenceForToken: conferenceNumber, token } = credentials;
    return this.recvSession.renegotiate({ conferenceNumber, token });
  }

  async restart(): Promise<boolean> {
    if (!this.recvSession) return false;
    // Read before `start`, which closes this session. The chosen quality is carried over, not the
    // effective one, so 'auto' stays 'auto'.
    const { audioChannel, quality } = this.recvSession.settings;
    const { callResult } = await this.start({ audioChannel, quality }, { silent: true });
    return callResult;
  }

  /** Another picture needs another session. True when anything changed; never rejects. */
  async setQuality(quality: RecvQuality): Promise<boolean> {
    const session = this.recvSession;
    if (!session) return false;
    const previousQuality = session.getQuality();
    if (quality === previousQuality) return false;
    // From 'auto' to 'high', for example, the picture stays the same, so the session only records
    // the choice and goes on.
    if (resolveEffectiveQuality(quality) === session.getEffectiveQuality()) {
      await session.setQuality(quality);
      return this.tellQuality(session, previousQuality);
    }
    try {
      const started = await this.start({ audioChannel: session.getAudioChannel(), quality }, { silent: true });
      // An overtaken start has `callResult` false, so no change is announced for it.
      return started.callResult && this.tellQuality(started.session, previousQuality);
    } catch {
      return false; // The call has ended for it.
    }
  }

  /** Keeps the session and makes a new offer in it. */
  async applyQuality(quality: RecvQuality): Promise<boolean> {
    const session = this.recvSession;
    if (!session) return false;
    const previousQuality = session.getQuality();
    // Unlike in `setQuality`, a failed offer rejects towards the caller, and this method doesn't
    // end the call for it.
    const { applied } = await session.applyQuality(quality);
    return applied && this.tellQuality(session, previousQuality);
  }

  getQuality(): { quality: RecvQuality; effectiveQuality: EffectiveQuality } | undefined {
    const session = this.recvSession;
    return session && { quality: session.getQuality(), effectiveQuality: session.getEffectiveQuality() };
  }

  /** With what the room has now: the server may have refused a forged token since the session began. */
  private readonly sendOffer: SendRecvOffer = async (params, offer) => {
    const { stateMachine, sendOffer } = this.owner;
    // Looked up on every try, so a repeat can use a newer token or conference than the one the
    // session began with. If the room has no credentials by now, the values given with the offer
    // are used.
    const credentials = stateMachine.getInRoomCredentials();
    const { conferenceForToken: conferenceNumber = params.conferenceNumber, token = params.token } = credentials ?? {};
    try {
      return await sendOffer({ ...params, conferenceNumber, token }, offer);
    } catch (error) {
      // Names the token that this try used, since the room may have got another while the request
      // was under way. The error is thrown on, which leaves the decision about a repeat to the
      // session.
      if (error instanceof OfferRefusal && error.status === 401) stateMachine.refuseToken(token);
      throw error;
    }
  };

  private isCurrentRecvSession(session: RecvSession): boolean {
    return this.recvSession === session;
  }

  private tellQuality(session: RecvSession | undefined, previousQuality: RecvQuality): boolean {
    // After a wait the session may have been replaced; its quality would then say nothing about
    // what the spectator receives.
    if (!session || !this.isCurrentRecvSession(session)) return false;
    this.owner.events.trigger('recv-quality-changed', {
      previousQuality,
      quality: session.getQuality(),
      effectiveQuality: session.getEffectiveQuality(),
    });
    return true;
  }

  /** A call that is moved to another conference takes its spectator with it. */
  private followConference(current: string): void {
    const { stateMachine } = this.owner;
    // A failed move isn't reported from here, and the existing session is kept.
    const follow = () => void this.renegotiate().catch(() => {});
    this.disposeInRoomCredentialsListener = stateMachine.onInRoomConferenceForTokenChange(follow);
    // It may have been moved while the session was being made.
    const conference = stateMachine.getInRoomCredentials()?.conferenceForToken;
    // If the session began for conference 100 and the room now says 200, the change came before
    // the listener was there, so the offer is made at once. An undefined conference gives nothing
    // to follow.
    if (conference !== undefined && conference !== current) follow();
  }
}
