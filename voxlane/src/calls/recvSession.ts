/*
 * Receives a conference's audio and video over a peer connection that sends no media. Each
 * exchange makes a local offer, posts it with repeats until an answer comes, applies that answer
 * and waits for the connection to settle. Exchanges run strictly one after another, and a newer
 * one cancels the one before it. Two abort controllers steer this: one is renewed for each
 * exchange, while the other lasts for the whole session and is aborted by `close`.
 */
import { isRepeatCanceledError, repeatCalls, type RepeatedCalls, RepeatedCallsError } from '@pelora/async';

import type { EffectiveQuality, RecvQuality } from '../bus/callEvents';
import { createConnectorLogger } from '../logger';
import { waitForReadyConnection } from './readyConnection';

const log = createConnectorLogger('RecvSession');

/** In ms. The server or the network may be away for a moment. */
const OFFER_PATIENCE = 30_000;
const OFFER_TRY_INTERVAL = 500;
/** Of the room, of its presentation, and of what else the server may add. */
const VIDEO_COUNT = 4;

export type RecvCallParams = { conferenceNumber: string; token: string };

/** Posts an offer to the server and gives its answer. */
export type SendRecvOffer = (
  params: RecvCallParams & { quality: EffectiveQuality; audioChannel: string },
  offer: RTCSessionDescriptionInit,
) => Promise<RTCSessionDescriptionInit>;

type RecvSessionConfig = {
  audioChannel: string;
  quality: RecvQuality;
  effectiveQuality: EffectiveQuality;
  pcConfig?: RTCConfiguration;
};

/**
 * 'auto' and 'high' ask the server for the same picture, so switching between them needs no new
 * offer.
 */
export function resolveEffectiveQuality(quality: RecvQuality): EffectiveQuality {
  return quality === 'auto' ? 'high' : quality;
}

/** How a spectator gets picture and sound: over a peer connection of its own, which only receives. */
export class RecvSession {
  private readonly config: RecvSessionConfig;
  private readonly connection: RTCPeerConnection;
  /**
   * Set by every `renegotiate`, so that `setQuality` can repeat the offer with the same conference
   * and token. Until the first one, a change of quality is refused.
   */
  private lastCallParams: RecvCallParams | undefined;
  /**
   * The newest exchange, on which the next one waits before it touches the connection.
   */
  private currentRenegotiation: Promise<true> | undefined;
  private cancelableSendOfferWithRepeatedCalls: RepeatedCalls<RTCSessionDescriptionInit> | undefined;
  /** Ends the newest exchange, in whichever of its steps it is. */
  private exchange = new AbortController();
  /**
   * Aborted once and never renewed, so after `close` whatever waits through `untilClosed` fails at
   * once.
   */
  private readonly life = new AbortController();

  constructor(
    {
      audioChannel,
      quality = 'auto',
      pcConfig,
    }: Pick<RecvSessionConfig, 'audioChannel' | 'pcConfig'> & {
      quality?: RecvQuality;
    },
    private readonly tools: { sendOffer: SendRecvOffer },
  ) {
    this.config = { audioChannel, quality, effectiveQuality: resolveEffectiveQuality(quality), pcConfig };
    this.connection = new RTCPeerConnection(pcConfig);
    this.connection.addTransceiver('audio', { direction: 'recvonly' });
    // One audio and four video transceivers are fixed here, so every offer has room for them
    // without any local track.
    for (let count = 0; count < VIDEO_COUNT; count += 1) {
      this.connection.addTransceiver('video', { direction: 'recvonly' });
    }
  }

  /** A newer exchange or the end of the session has made this failure's work unwanted. */
  static isCanceledError(error: unknown): boolean {
    // Works for every way of cancelling, because both controllers are aborted with the same kind
    // of error that cancelled repeats give.
    return isRepeatCanceledError(error);
  }

  /**
   * Gives the live object, not a copy: a later change of quality shows in it, and `Readonly` holds
   * only for the type checker.
   */
  get settings(): Readonly<RecvSessionConfig> {
    return this.config;
  }

  get peerConnection(): RTCPeerConnection {
    return this.connection;
  }

  getAudioChannel(): string {
    return this.config.audioChannel;
  }

  getQuality(): RecvQuality {
    return this.config.quality;
  }

  getEffectiveQuality(): EffectiveQuality {
    return this.config.effectiveQuality;
  }

  /** Resolves when both picture and sound are there. The server may take its time for that. */
  async call(params: RecvCallParams): Promise<boolean> {
    log('call');
    const listening = new AbortController();
    // Listening begins before the exchange, since tracks are announced while the answer is being
    // applied.
    const tracks = this.waitForTracks(listening.signal);
    try {
      const result = await this.renegotiate(params);
      // There is no time limit here. If only sound arrives, the call goes on waiting until a video
      // track comes or the session is closed.
      await this.untilClosed(tracks);
      return result;
    } finally {
      listening.abort();
    }
  }

  /** Makes a new offer. One still under way is given up, and fails as cancelled. */
  async renegotiate(params: RecvCallParams): Promise<boolean> {
    log('renegotiate');
    this.lastCallParams = params;
    // The old controller has to be aborted before the field gets a new one; the other way round,
    // the new exchange would cancel itself.
    this.cancelExchange();
    this.exchange = new AbortController();
    const renegotiation = this.exchangeAfter(this.currentRenegotiation, params, this.exchange.signal);
    this.currentRenegotiation = renegotiation;
    try {
      return await this.untilClosed(renegotiation);
    } finally {
      // A cancelled exchange gets here after a newer one has taken the field, and must not wipe
      // it, or a third would not wait for the second.
      if (this.currentRenegotiation === renegotiation) this.currentRenegotiation = undefined;
    }
  }

  /** True when anything changed. */
  async setQuality(quality: RecvQuality): Promise<boolean> {
    log('setQuality', quality);
    const effectiveQuality = resolveEffectiveQuality(quality);
    if (!this.lastCallParams || quality === this.config.quality) return false;
    // Compared before the configuration is overwritten. From 'auto' to 'high' only the setting is
    // stored; a change of the effective value also needs an offer. Both are stored first, because
    // the offer reads them from there.
    const isOfferNeeded = effectiveQuality !== this.config.effectiveQuality;
    this.config.quality = quality;
    this.config.effectiveQuality = effectiveQuality;
    if (isOfferNeeded) await this.renegotiate(this.lastCallParams);
    return true;
  }

  async applyQuality(quality: RecvQuality): Promise<{ applied: boolean; effectiveQuality: EffectiveQuality }> {
    log('applyQuality', quality);
    const applied = await this.setQuality(quality);
    return { applied, effectiveQuality: this.config.effectiveQuality };
  }

  close(): void {
    log('close');
    this.cancelExchange();
    this.life.abort(RepeatedCallsError.canceled(undefined));
    this.connection.close();
  }

  private cancelExchange(): void {
    log('cancelSendOfferWithRepeatedCalls');
    // Two means are needed: the signal stops an exchange at its checks and while it waits for the
    // connection, and `cancel` stops the repeated posts, which don't watch the signal.
    this.exchange.abort(RepeatedCallsError.canceled(undefined));
    this.cancelableSendOfferWithRepeatedCalls?.cancel();
  }

  private async exchangeAfter(
    previous: Promise<unknown> | undefined,
    params: RecvCallParams,
    signal: AbortSignal,
  ): Promise<true> {
    // Two exchanges must not set descriptions on the connection at the same time. The earlier
    // one's failure is ignored here, as its own caller receives it.
    await previous?.catch(() => {});
    signal.throwIfAborted();
    const { connection } = this;
    // An exchange cancelled after setting its offer leaves the connection in this state. Without
    // the rollback, the wait below would run into its timeout, as no answer would come for that
    // offer.
    if (connection.signalingState === 'have-local-offer') await connection.setLocalDescription({ type: 'rollback' });
    await waitForReadyConnection(connection, signal);
    const offer = await connection.createOffer();
    await connection.setLocalDescription(offer);
    // A cancellation during the steps above finds no posts to cancel yet, so it has to be noticed
    // here before the offer goes out.
    signal.throwIfAborted();
    await connection.setRemoteDescription(await this.postOffer(params, offer));
    await waitForReadyConnection(connection, signal);
    return true;
  }

  private async postOffer(
    params: RecvCallParams,
    offer: RTCSessionDescriptionInit,
  ): Promise<RTCSessionDescriptionInit> {
    const post = () => {
      // Read anew for each try, so a repeat carries the configuration as it then is.
      const { effectiveQuality: quality, audioChannel } = this.config;
      return this.tools.sendOffer({ ...params, quality, audioChannel }, offer);
    };
    const startedAt = performance.now();
    const posts = repeatCalls(post, {
      delay: OFFER_TRY_INTERVAL,
      // Measured from the first try: a failure after 29.9 seconds may still be repeated, one after
      // 30 seconds may not.
      canRepeatAfter: () => performance.now() - startedAt < OFFER_PATIENCE,
    });
    this.cancelableSendOfferWithRepeatedCalls = posts;
    try {
      return await posts;
    } finally {
      this.cancelableSendOfferWithRepeatedCalls = undefined;
    }
  }

  private waitForTracks(signal: AbortSignal): Promise<void> {
    // One track of each kind is enough, in either order. Further video tracks delete nothing and
    // don't matter.
    const missing = new Set(['audio', 'video']);
    return new Promise((resolve) => {
      const handleTrack = ({ track }: RTCTrackEvent) => {
        missing.delete(track.kind);
        if (missing.size === 0) resolve();
      };
      this.connection.addEventListener('track', handleTrack, { signal });
    });
  }

  /** A closed connection leaves its pending steps without an end, and those who wait for them. */
  private untilClosed<Result>(work: Promise<Result>): Promise<Result> {
    const { signal } = this.life;
    return new Promise((resolve, reject) => {
      const abort = () => reject(signal.reason as Error);
      // A signal that is already aborted fires no further event, so this case has to reject
      // directly.
      if (signal.aborted) abort();
      signal.addEventListener('abort', abort, { once: true });
      // The listener goes as soon as the work settles; otherwise they would gather on a signal
      // that lives as long as the session.
      work.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort));
    });
  }
}
