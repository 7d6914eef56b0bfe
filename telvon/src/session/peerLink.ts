import type { Originator, SdpEvent } from '../callSession';
import { logger } from './logger';
import { hasNewIceCredentials } from './sessionDescription';

/** Silence in ms after the last candidate that counts as the end of gathering. */
const CANDIDATE_PAUSE = 2000;

type StepFailure =
  | 'peerconnection:createofferfailed'
  | 'peerconnection:createanswerfailed'
  | 'peerconnection:setlocaldescriptionfailed'
  | 'peerconnection:setremotedescriptionfailed';

/** What the peer connection tells the call. */
export type PeerLinkOwner = {
  announceConnection(connection: RTCPeerConnection): void;
  announceCandidate(candidate: RTCIceCandidate, ready: () => void): void;
  /** Listeners may change the text: what it then is counts. */
  announceDescription(event: SdpEvent): void;
  announceFailure(step: StepFailure, error: unknown): void;
  /** A local description is complete, or could not be made. */
  handleDescribed(): void;
  /** No picture or sound will come through any more. */
  handleMediaLost(): void;
};

/** The one peer connection of a call. Its steps run one after the other, and each ends when the call does. */
export class PeerLink {
  connection: RTCPeerConnection | null = null;
  /** False while a local description is being made. */
  isReady = true;
  /** Changes the other side's descriptions before they are used. */
  transformRemoteSdp: ((type: SdpEvent['type'], sdp: string) => string) | undefined;
  /** Candidates were gathered once, so a description need not wait for them. */
  #hasGathered = false;
  #queue: Promise<unknown> = Promise.resolve();
  readonly #life = new AbortController();

  constructor(private readonly owner: PeerLinkOwner) {}

  createRTCConnection(pcConfig: RTCConfiguration = { iceServers: [] }, rtcConstraints?: unknown): RTCPeerConnection {
    // The second argument is long gone from the standard, but not from every browser.
    const connection: RTCPeerConnection = Reflect.construct(RTCPeerConnection, [pcConfig, rtcConstraints]);
    this.connection = connection;
    this.#watchMedia(connection);
    this.owner.announceConnection(connection);
    return connection;
  }

  /**
   * "disconnected" heals by itself within some seconds; "failed" doesn't, and browsers differ in which of the two
   * states ever says so. When the computer falls asleep, the browser closes the connection, and tells only that.
   */
  #watchMedia(connection: RTCPeerConnection): void {
    const events = ['iceconnectionstatechange', 'connectionstatechange', 'signalingstatechange'];
    const check = () => {
      const { iceConnectionState, connectionState, signalingState } = connection;
      if (iceConnectionState !== 'failed' && connectionState !== 'failed' && signalingState !== 'closed') return;
      for (const event of events) connection.removeEventListener(event, check);
      this.owner.handleMediaLost();
    };
    for (const event of events) connection.addEventListener(event, check);
  }

  close(): void {
    this.#life.abort(new Error('Session terminated'));
    try {
      this.connection?.close();
    } catch (error) {
      logger.warn('close() | error closing the RTCPeerConnection: %o', error);
    }
  }

  /** Runs the step when all before it have ended, well or not. */
  enqueue<Result>(step: () => Promise<Result>): Promise<Result> {
    const result = this.#queue.then(() => {
      this.#life.signal.throwIfAborted();
      return step();
    });
    this.#queue = result.catch(() => undefined);
    return result;
  }

  /** A closed connection leaves its pending steps without an end, and those who wait for them. */
  #untilClosed<Result>(work: Promise<Result>): Promise<Result> {
    const { signal } = this.#life;
    return new Promise((resolve, reject) => {
      const abort = () => reject(signal.reason as Error);
      if (signal.aborted) abort();
      signal.addEventListener('abort', abort, { once: true });
      work.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort));
    });
  }

  /** The browser's own refusals are announced; the end of the call is none. */
  async #attempt<Result>(failure: StepFailure, step: () => Promise<Result>): Promise<Result> {
    try {
      return await this.#untilClosed(step());
    } catch (error) {
      if (!this.#life.signal.aborted) {
        logger.warn('emit "%s" [error:%o]', failure, error);
        this.owner.announceFailure(failure, error);
      }
      throw error;
    }
  }

  /** Gives an offer or answer with the candidates of this side, as the listeners left it. */
  async createLocalDescription(type: 'offer' | 'answer', constraints?: RTCOfferOptions | null): Promise<string> {
    if (type !== 'offer' && type !== 'answer') {
      throw new Error(`createLocalDescription() | invalid type "${String(type)}"`);
    }
    const connection = this.connection!;
    this.isReady = false;
    try {
      const options = constraints ?? undefined;
      const description = await this.#attempt(`peerconnection:create${type}failed`, () =>
        type === 'offer' ? connection.createOffer(options) : connection.createAnswer(options),
      );
      const followsRestart = type === 'answer' && isRestart(connection);
      await this.#attempt('peerconnection:setlocaldescriptionfailed', () =>
        connection.setLocalDescription(description),
      );

      const { iceGatheringState } = connection;
      const isComplete = iceGatheringState === 'complete' && !constraints?.iceRestart;
      const isUsable = iceGatheringState === 'gathering' && this.#hasGathered;
      if (followsRestart || !(isComplete || isUsable)) await this.#waitForCandidates(connection);

      this.isReady = true;
      return this.announce('local', type, connection.localDescription!.sdp);
    } finally {
      this.isReady = true;
      this.owner.handleDescribed();
    }
  }

  /** At a restart the gathering state still tells of the time before, so only changes of it count. */
  async #waitForCandidates(connection: RTCPeerConnection): Promise<void> {
    this.#hasGathered = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const listening = new AbortController();
    const { signal } = listening;
    const gathered = new Promise<void>((resolve) => {
      const finish = () => resolve();
      connection.addEventListener(
        'icecandidate',
        ({ candidate }) => {
          if (!candidate) {
            finish();
            return;
          }
          clearTimeout(timer);
          timer = setTimeout(finish, CANDIDATE_PAUSE);
          this.owner.announceCandidate(candidate, finish);
        },
        { signal },
      );
      connection.addEventListener(
        'icegatheringstatechange',
        () => connection.iceGatheringState === 'complete' && finish(),
        { signal },
      );
    });
    try {
      await this.#untilClosed(gathered);
      this.#hasGathered = true;
    } finally {
      listening.abort();
      clearTimeout(timer);
    }
  }

  /** Gives the text as the listeners left it. */
  announce(originator: Originator, type: SdpEvent['type'], sdp: string): string {
    const event: SdpEvent = { originator, type, sdp };
    this.owner.announceDescription(event);
    return event.sdp;
  }

  createRemoteDescription(type: SdpEvent['type'], sdp: string): RTCSessionDescriptionInit {
    try {
      return { type, sdp: this.transformRemoteSdp?.(type, sdp) ?? sdp };
    } catch (error) {
      logger.warn('transformRemoteSdp function error: %o', error);
      return { type, sdp };
    }
  }

  /** To be called within a step of the queue. */
  setRemoteDescription(description: RTCSessionDescriptionInit): Promise<void> {
    return this.#attempt('peerconnection:setremotedescriptionfailed', () =>
      this.connection!.setRemoteDescription(description),
    );
  }

  applyAnswer(sdp: string): Promise<void> {
    return this.enqueue(() => this.setRemoteDescription(this.createRemoteDescription('answer', sdp)));
  }

  /** After a refused offer of the other side the call goes on as it was. */
  async dropRemoteOffer(): Promise<void> {
    if (this.connection?.signalingState !== 'have-remote-offer') return;
    await this.#untilClosed(this.connection.setRemoteDescription({ type: 'rollback' })).catch((error: unknown) =>
      logger.warn('error rolling back the remote offer: %o', error),
    );
  }
}

function isRestart({ currentRemoteDescription, pendingRemoteDescription }: RTCPeerConnection): boolean {
  if (!currentRemoteDescription || !pendingRemoteDescription) return false;
  return hasNewIceCredentials(currentRemoteDescription.sdp, pendingRemoteDescription.sdp);
}
