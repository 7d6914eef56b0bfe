/*
 * Joins one WebRTC peer to a browser object: a timer draws frames into a video track, and texts
 * from the data channel go to the browser. The offer is answered first, which brings the
 * connection up. A replaced link stops its picture and ignores input at once, but stays connected
 * for a while so that the farewell can arrive. Every ending runs through the same close, which
 * works once and reports back to the browser.
 */
import { gatherCandidates, type Wrtc } from '../rooms/media/wrtc';
import type { Frame } from '../rooms/picture/frame';

/**
 * In milliseconds, which makes 8 pictures a second.
 */
const FRAME_INTERVAL = 125;
/** Milliseconds that who was replaced has for reading that. */
const FAREWELL = 30_000;
const REPLACED = JSON.stringify({ type: 'disconnected', reason: 'replaced_by_another_client' });

type Browser = { draw(): Frame; handleMessage(text: string): void; handleClosed(): void };

/** The connection of one moderator to a remote browser: its picture one way, the channel "control" both ways. */
export class OperatorLink {
  readonly #connection: RTCPeerConnection;
  readonly #track: MediaStreamTrack;
  readonly #painter: NodeJS.Timeout;
  /**
   * Serves both as the mark that the link is closed and as the way to fail an answer still in
   * progress.
   */
  readonly #closing = new AbortController();
  #channel: RTCDataChannel | undefined;
  /**
   * Set from the moment of replacement on, and read as the sign of it.
   */
  #farewell: NodeJS.Timeout | undefined;

  constructor(
    wrtc: Wrtc,
    private readonly browser: Browser,
  ) {
    const connection = new wrtc.RTCPeerConnection({ iceServers: [] });
    // A screen keeps its size on a poor line, and clicks are measured in that size.
    const source = new wrtc.nonstandard.RTCVideoSource({ isScreencast: true });
    this.#connection = connection;
    this.#track = source.createTrack();
    this.#painter = setInterval(() => {
      if (connection.connectionState === 'connected') source.onFrame(browser.draw());
    }, FRAME_INTERVAL).unref();
    connection.addEventListener('connectionstatechange', () => {
      if (connection.connectionState === 'failed' || connection.connectionState === 'closed') this.close();
    });
    connection.addEventListener('datachannel', ({ channel }) => {
      if (channel.label === 'control') this.#listen(channel);
    });
  }

  /** Fails when the link is closed meanwhile. */
  answer(offer: string): Promise<string> {
    return new Promise((resolve, reject) => {
      // A promise settles once, so after a close the later outcome of the negotiation is ignored.
      this.#closing.signal.addEventListener('abort', () => reject(new Error('The browser has gone')));
      this.#negotiate(offer).then(resolve, reject);
    });
  }

  /** Somebody else drives the browser now. */
  replace(): void {
    // A second replacement must not put off the end by starting the timer anew.
    if (this.#farewell || this.#closing.signal.aborted) return;
    clearInterval(this.#painter);
    // Has to be set before the farewell is said, because that checks it.
    this.#farewell = setTimeout(() => this.close(), FAREWELL).unref();
    this.#sayFarewell();
  }

  close(): void {
    if (this.#closing.signal.aborted) return;
    // Comes before the connection is closed, since the events of that closing call this method
    // again.
    this.#closing.abort();
    clearInterval(this.#painter);
    clearTimeout(this.#farewell);
    this.#track.stop();
    this.#connection.close();
    this.browser.handleClosed();
  }

  async #negotiate(sdp: string): Promise<string> {
    const connection = this.#connection;
    await connection.setRemoteDescription({ type: 'offer', sdp });
    // An answer can use only the media that the offer lists, so the track goes into the
    // transceiver made from the offer.
    const video = connection.getTransceivers().find(({ receiver }) => receiver.track.kind === 'video');
    if (!video) throw new Error('The offer asks for no picture');
    await video.sender.replaceTrack(this.#track);
    video.direction = 'sendonly';
    await connection.setLocalDescription(await connection.createAnswer());
    await gatherCandidates(connection);
    // Read after the gathering, as the connection adds its candidates to this description and not
    // to the answer created above.
    return connection.localDescription?.sdp ?? '';
  }

  #listen(channel: RTCDataChannel): void {
    this.#channel = channel;
    channel.addEventListener('message', ({ data }) => {
      if (!this.#farewell && typeof data === 'string') this.browser.handleMessage(data);
    });
    channel.addEventListener('close', () => this.close());
    // Someone may be replaced before the channel is open. The message then waits for this event.
    channel.addEventListener('open', () => this.#sayFarewell());
    this.#sayFarewell();
  }

  #sayFarewell(): void {
    if (this.#farewell && this.#channel?.readyState === 'open') this.#channel.send(REPLACED);
  }
}
