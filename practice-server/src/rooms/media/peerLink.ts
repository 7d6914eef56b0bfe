import type { Frame } from '../picture/frame';
import type { MediaLink, MediaReceiver, StreamNames } from './mediaLink';
import { type Block, BLOCK_LENGTH, toBlock } from './sound';
import { gatherCandidates, type Wrtc } from './wrtc';

type VideoEvent = { frame: Frame };
type SoundEvent = { samples: Int16Array; channelCount: number };

export type LinkOptions = {
  names: StreamNames;
  /** Sends the second stream from the first answer on, for clients that can't be asked later. */
  hasContent?: boolean;
  receiver: Partial<MediaReceiver>;
};

/** A link with real media. */
export class PeerLink implements MediaLink {
  readonly #connection: RTCPeerConnection;
  readonly #sound;
  readonly #room;
  readonly #content;
  readonly #sinks = new Map<MediaStreamTrack, { stop(): void }>();
  #contentSection: RTCRtpTransceiver | undefined;
  #steps: Promise<unknown> = Promise.resolve();
  #isClosed = false;

  constructor(
    private readonly wrtc: Wrtc,
    private readonly options: LinkOptions,
  ) {
    const { RTCAudioSource, RTCVideoSource } = wrtc.nonstandard;
    this.#connection = new wrtc.RTCPeerConnection({ iceServers: [] });
    this.#sound = createOutlet(new RTCAudioSource());
    this.#room = createOutlet(new RTCVideoSource());
    this.#content = createOutlet(new RTCVideoSource({ isScreencast: true }));
    this.#connection.addEventListener('connectionstatechange', () => {
      if (this.#connection.connectionState === 'failed') options.receiver.handleLost?.();
    });
  }

  get isWatched(): boolean {
    return !this.#isClosed && this.#connection.connectionState === 'connected';
  }

  showRoom(picture: Frame): void {
    if (!this.#isClosed) this.#room.source.onFrame(picture);
  }

  playRoom(samples: Block): void {
    if (this.#isClosed) return;
    const format = { sampleRate: 48_000, bitsPerSample: 16, channelCount: 1, numberOfFrames: BLOCK_LENGTH };
    this.#sound.source.onData({ samples, ...format });
  }

  showContent(picture: Frame): void {
    if (!this.#isClosed) this.#content.source.onFrame(picture);
  }

  answer(offer: string): Promise<string> {
    return this.#enqueue(async () => {
      const connection = this.#connection;
      await connection.setRemoteDescription({ type: 'offer', sdp: raiseBitrate(offer) });
      await this.#attachTracks();
      await connection.setLocalDescription(await connection.createAnswer());
      await gatherCandidates(connection);
      this.#listen();
      return this.#nameStreams(connection.localDescription?.sdp);
    });
  }

  offerRoom(ask: (offer: string) => Promise<string | undefined>): Promise<boolean> {
    return this.#enqueue(async () => {
      const connection = this.#connection;
      for (const { track } of [this.#sound, this.#room]) connection.addTransceiver(track, { direction: 'sendrecv' });
      await connection.setLocalDescription(await connection.createOffer());
      await gatherCandidates(connection);
      const answer = await ask(this.#nameStreams(connection.localDescription?.sdp));
      if (answer === undefined || this.#isClosed) return false;
      await connection.setRemoteDescription({ type: 'answer', sdp: raiseBitrate(answer) });
      this.#listen();
      return true;
    });
  }

  offerContent(ask: (offer: string) => Promise<string | undefined>): Promise<boolean> {
    return this.#enqueue(async () => {
      const connection = this.#connection;
      if (this.#contentSection?.mid) return true;
      this.#contentSection ??= connection.addTransceiver(this.#content.track, { direction: 'sendonly' });
      this.#preferVp8(this.#contentSection);
      const offer = await connection.createOffer();
      // In force only together with its answer: whatever the client offers meanwhile finds nothing in its way.
      const answer = await ask(this.#nameStreams(offer.sdp));
      if (answer === undefined || this.#isClosed) return false;
      await connection.setLocalDescription(offer);
      await connection.setRemoteDescription({ type: 'answer', sdp: raiseBitrate(answer) });
      this.#listen();
      return true;
    });
  }

  close(): void {
    if (this.#isClosed) return;
    this.#isClosed = true;
    for (const sink of this.#sinks.values()) sink.stop();
    for (const { track } of [this.#sound, this.#room, this.#content]) track.stop();
    this.#connection.close();
  }

  #enqueue<Result>(step: () => Promise<Result>): Promise<Result> {
    const result = this.#steps.then(() => {
      if (this.#isClosed) throw new Error('The call has ended');
      return step();
    });
    this.#steps = result.catch(() => undefined);
    return result;
  }

  /** The room goes out in the first sections of their kinds. All others are there to receive. */
  async #attachTracks(): Promise<void> {
    const sections = this.#connection.getTransceivers();
    const [audio] = sections.filter(({ receiver }) => receiver.track.kind === 'audio');
    const [video, second] = sections.filter(({ receiver }) => receiver.track.kind === 'video');
    if (this.options.hasContent && second) {
      this.#contentSection ??= second;
      this.#preferVp8(second);
    }
    const outlets = [
      { section: audio, track: this.#sound.track },
      { section: video, track: this.#room.track },
      { section: this.#contentSection, track: this.#content.track },
    ];
    for (const { section, track } of outlets) {
      if (!section) continue;
      if (section.sender.track !== track) await section.sender.replaceTrack(track);
      // The client may send in the same section, also in one that was made for the server's second stream.
      section.direction = 'sendrecv';
    }
  }

  /** The server names the codec of the second stream beforehand. */
  #preferVp8(section: RTCRtpTransceiver): void {
    const { codecs = [] } = this.wrtc.RTCRtpSender.getCapabilities('video') ?? {};
    section.setCodecPreferences(codecs.filter(({ mimeType }) => /\/(vp8|rtx)$/i.test(mimeType)));
  }

  #listen(): void {
    const { RTCAudioSink, RTCVideoSink } = this.wrtc.nonstandard;
    const { receiver: target } = this.options;
    const camera = findCamera(this.#connection.remoteDescription?.sdp);
    for (const section of this.#connection.getTransceivers()) {
      const { track } = section.receiver;
      if (this.#sinks.has(track) || !section.currentDirection?.includes('recv')) continue;
      if (track.kind === 'audio') {
        const sink = new RTCAudioSink(track);
        sink.ondata = ({ samples, channelCount }: SoundEvent) => target.handleSound?.(toBlock(samples, channelCount));
        this.#sinks.set(track, sink);
      } else {
        const sink = new RTCVideoSink(track);
        sink.onframe = ({ frame }: VideoEvent) =>
          section.mid === camera ? target.handleCamera?.(frame) : target.handleContent?.(frame);
        this.#sinks.set(track, sink);
      }
    }
  }

  /** The library only names streams that were made as objects, which crash it. */
  #nameStreams(sdp = ''): string {
    const { room, content } = this.options.names;
    let videos = 0;
    return sdp
      .split(/^(?=m=)/m)
      .map((section) => {
        if (section.startsWith('m=video')) videos += 1;
        // Some clients know the second stream by the word in the name of its track.
        return section.replaceAll('msid:- ', videos > 1 ? `msid:${content} dual-` : `msid:${room} `);
      })
      .join('');
  }
}

function createOutlet<Source extends { createTrack(): MediaStreamTrack }>(source: Source) {
  return { source, track: source.createTrack() };
}

/**
 * Name of the section that brings the camera: the first that sends, leaving out tracks without a stream. Those are
 * presented, perhaps before any camera is on.
 */
function findCamera(sdp = ''): string | undefined {
  const camera = sdp
    .split(/^(?=m=)/m)
    .find((section) => /^m=video[^]*^a=send(?:recv|only)/m.test(section) && !/^a=msid:- /m.test(section));
  return /^a=mid:(\S+)/m.exec(camera ?? '')?.[1];
}

/**
 * To the library a busy computer looks like a narrow road, and it hardly sends anything. Between a client and a server on
 * the same computer there is no road, so the client is made to ask for more.
 */
const raiseBitrate = (sdp: string) =>
  sdp.replaceAll(
    /^a=rtpmap:(\d+) (?:VP8|VP9|AV1)\/90000\r\n/gm,
    '$&a=fmtp:$1 x-google-start-bitrate=2000;x-google-min-bitrate=800\r\n',
  );
