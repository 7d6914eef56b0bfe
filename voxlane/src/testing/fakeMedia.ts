/*
 * Plays the browser's tracks, streams and senders without any device, and a connection that offers
 * just its senders. The `as…` methods only cast, so the code under test works on the very object
 * that the test holds and inspects. Streams group tracks and sort them by kind, while a sender
 * guards its parameters with a transaction number.
 */
import { vi } from 'vitest';

type TrackFacts = {
  kind?: 'audio' | 'video';
  id?: string;
  label?: string;
  width?: number;
  height?: number;
  msid?: string;
};

/**
 * Tracks and streams count together: a first track and a stream made after it are "track 1" and
 * "stream 2". A track that is given an id doesn't advance the count.
 */
let created = 0;

/** A track without a device, of which a test says what it is like. */
export class FakeTrack extends EventTarget {
  readonly kind: 'audio' | 'video';
  readonly id: string;
  readonly label: string;
  readyState: MediaStreamTrackState = 'live';
  contentHint = '';
  settings: Omit<TrackFacts, 'kind' | 'id' | 'label'>;

  constructor({ kind = 'video', id = `track ${(created += 1)}`, label = '', ...settings }: TrackFacts = {}) {
    super();
    this.kind = kind;
    this.id = id;
    this.label = label;
    // Whatever is left after kind, id and label: `{ label: 'cam', width: 640 }` gives the settings
    // `{ width: 640 }`.
    this.settings = settings;
  }

  getSettings() {
    return this.settings;
  }

  stop() {
    // No event is sent here, as a browser sends none for a track that the page stops itself; `end`
    // adds the event.
    this.readyState = 'ended';
  }

  /** As if the other side had taken the track away. */
  end() {
    this.stop();
    this.dispatchEvent(new Event('ended'));
  }

  asTrack(): MediaStreamTrack {
    return this as unknown as MediaStreamTrack;
  }
}

export class FakeStream {
  readonly id: string;
  private readonly tracks: Set<FakeTrack>;

  constructor(tracks: Iterable<FakeTrack> = []) {
    this.id = `stream ${(created += 1)}`;
    this.tracks = new Set(tracks);
  }

  addTrack(track: FakeTrack) {
    this.tracks.add(track);
  }

  removeTrack(track: FakeTrack) {
    this.tracks.delete(track);
  }

  getTracks() {
    return [...this.tracks];
  }

  getAudioTracks() {
    return this.getTracks().filter(({ kind }) => kind === 'audio');
  }

  getVideoTracks() {
    return this.getTracks().filter(({ kind }) => kind === 'video');
  }

  asStream(): MediaStream {
    return this as unknown as MediaStream;
  }
}

/** A sender that takes parameters as a browser does: only those that it has given out last. */
export class FakeSender {
  codec = 'video/VP8';
  setCalls = 0;
  private transaction = 0;

  constructor(
    public track: FakeTrack | null,
    private parameters: Partial<RTCRtpSendParameters> = { encodings: [{}] },
  ) {}

  getParameters(): RTCRtpSendParameters {
    const empty = { codecs: [], headerExtensions: [], rtcp: {}, encodings: [] };
    // The transaction number comes last, so stored parameters can't override it, and the clone
    // keeps a caller's edits out until `setParameters`.
    return structuredClone({ ...empty, ...this.parameters, transactionId: String(this.transaction) });
  }

  async setParameters(parameters: RTCRtpSendParameters) {
    // Each successful call uses up the number: parameters read at "0" are taken once, and setting
    // them again rejects, because the sender is at "1" by then.
    if (parameters.transactionId !== String(this.transaction)) throw new Error('Parameters were read before');
    this.transaction += 1;
    this.setCalls += 1;
    this.parameters = structuredClone(parameters);
  }

  async replaceTrack(track: FakeTrack | null) {
    this.track = track;
  }

  async getStats() {
    return new Map([['codec', { type: 'codec', mimeType: this.codec }]]);
  }

  get encoding() {
    return this.getParameters().encodings[0];
  }

  asSender(): RTCRtpSender {
    return this as unknown as RTCRtpSender;
  }
}

/** Only the senders of a connection. Negotiation is tested in a browser. */
export function createFakeConnection(...senders: FakeSender[]): RTCPeerConnection {
  return { getSenders: () => senders } as unknown as RTCPeerConnection;
}

export function stubMediaStream(): void {
  // The stub stays until the globals are unstubbed, for instance with `vi.unstubAllGlobals()`.
  vi.stubGlobal('MediaStream', FakeStream);
}
