/*
 * Plays one person at a telephone, from connecting to hanging up, for tests that need a real
 * client. After start comes call or pickUp, and only then the methods that act within a call.
 * Messages and streams are collected as they arrive, and a test may ask for them before or after
 * that: what is there resolves at once, anything else at the next arrival that fits.
 */
import { type RTCSession, UA, WebSocketInterface } from '@pelora/telvon';
import { inject } from 'vitest';

type Person = { number: string; secret?: string; name?: string; host?: string };

/** For page tests: somebody with the real user agent. Give each a number of its own. */
export class Visitor {
  /**
   * Not set until a call begins, so asking, dialling, presenting and leaving need call or pickUp
   * first.
   */
  session!: RTCSession;
  /** Messages of the server within the call. */
  readonly #heard: string[] = [];
  /**
   * By the id that the server gives a stream, such as "room" or "content".
   */
  readonly #streams = new Map<string, MediaStream>();
  readonly #waiting = new Set<() => void>();

  private constructor(readonly ua: UA) {}

  /** Without a secret the visitor is a guest. */
  static async start({ number, secret, name, host = inject('practiceServer') }: Person): Promise<Visitor> {
    const ua = new UA({
      uri: `sip:${number}@127.0.0.1`,
      sockets: new WebSocketInterface(`wss://${host}/webrtc/wss/`),
      ...(name !== undefined && { display_name: name }),
      ...(secret !== undefined && { register: true, password: secret }),
    });
    // Listens before the start, so the event can't be missed. Somebody with a secret is ready only
    // when registered, as calls could not reach them earlier.
    const ready = new Promise((resolve) => ua.once(secret === undefined ? 'connected' : 'registered', resolve));
    ua.start();
    await ready;
    return new Visitor(ua);
  }

  /** Ends when the call is up, or fails with its cause. */
  call(room: string, mediaStream: MediaStream, extraHeaders: string[] = []): Promise<void> {
    return this.#join(this.ua.call(`sip:${room}@127.0.0.1`, { mediaStream, extraHeaders }));
  }

  /** Takes the next call that comes in. */
  async pickUp(mediaStream: MediaStream, extraHeaders: string[] = []): Promise<void> {
    const session = await new Promise<RTCSession>((resolve) => {
      this.ua.once('newRTCSession', (event) => resolve(event.session));
    });
    // Joined before answering, so that the listeners are there when the connection and the first
    // messages come.
    const joined = this.#join(session);
    session.answer({ mediaStream, extraHeaders });
    await joined;
  }

  async #join(session: RTCSession): Promise<void> {
    this.session = session;
    session.on('peerconnection', ({ peerconnection }) => this.#watch(peerconnection));
    // The connection may exist already, and then its event is over.
    if (session.connection) this.#watch(session.connection);
    session.on('newInfo', ({ originator, request }) => {
      // Keeps what the server sent; the visitor's own messages would otherwise satisfy hear.
      if (originator === 'remote' && request) this.#note(() => this.#heard.push(request.toString()));
    });
    await new Promise((resolve, reject) => {
      session.once('confirmed', resolve);
      session.once('failed', ({ cause }) => reject(new Error(cause)));
    });
  }

  #watch(connection: RTCPeerConnection): void {
    connection.addEventListener('track', ({ streams: [stream] }) => {
      if (stream) this.#note(() => this.#streams.set(stream.id, stream));
    });
  }

  hasHeard(pattern: RegExp): boolean {
    return this.#heard.some((message) => pattern.test(message));
  }

  /** A message of the server that fits, of now or before. */
  hear(pattern: RegExp): Promise<string> {
    // The oldest match wins, so a pattern that has fitted before resolves at once with that old
    // message. Waiting for a repetition needs a narrower pattern.
    return this.#wait(() => this.#heard.find((message) => pattern.test(message)));
  }

  receive(stream: string): Promise<MediaStream> {
    return this.#wait(() => this.#streams.get(stream));
  }

  ask(kind: string, header: string): Promise<void> {
    return this.session.sendInfo(`application/pelora.webrtc.${kind}`, undefined, { extraHeaders: [header] });
  }

  async dial(tones: string): Promise<void> {
    // One message for each tone, sent after the last is answered, so "4711#" arrives in order.
    for (const tone of tones) await this.session.sendInfo('application/dtmf-relay', `Signal=${tone}\r\nDuration=100`);
  }

  async present(stream: MediaStream): Promise<void> {
    // The server is asked first, and the picture follows in a renegotiation. The track is added
    // without a stream.
    await this.ask('sharedesktop', 'x-webrtc-share-state: LETMESTARTPRESENTATION');
    this.session.connection!.addTrack(stream.getVideoTracks()[0]!);
    await this.session.renegotiate();
  }

  async turnOn(camera: MediaStream): Promise<void> {
    // A transceiver of its own, since addTrack might reuse one that exists. The stream ties the
    // picture to the camera's sound.
    this.session.connection!.addTransceiver(camera.getVideoTracks()[0]!, { streams: [camera] });
    await this.session.renegotiate();
  }

  async leave(): Promise<void> {
    // Set up before hanging up. The user agent stops last, because the goodbye still needs its
    // socket.
    const ended = new Promise((resolve) => this.session.once('ended', resolve));
    this.session.terminate();
    await ended;
    this.ua.stop();
  }

  /**
   * The change comes first, so that the waiting ones find it. They may remove themselves during
   * the loop, which a Set allows.
   */
  #note(change: () => void): void {
    change();
    for (const check of this.#waiting) check();
  }

  #wait<Found>(find: () => Found | undefined): Promise<Found> {
    return new Promise((resolve) => {
      const check = () => {
        const found = find();
        if (found === undefined) return;
        this.#waiting.delete(check);
        resolve(found);
      };
      // Added before the first try, which can then take it out again. Nothing here gives up; the
      // time limit of the test does.
      this.#waiting.add(check);
      check();
    });
  }
}
