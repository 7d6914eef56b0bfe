import { compareStructural } from 'mobx';

type WithTrack = { track?: MediaStreamTrack };

/** Leaves out a request whose answer would be the track that the caller holds already. */
export class RequestTrackMemoized<Parameters extends WithTrack> {
  /** Without the track itself, which would be kept after its end, with its streams. */
  private previous: { wanted: Omit<Parameters, 'track'>; trackId: string } | undefined;
  private running = 0;

  constructor(private readonly requestTrack: (parameters: Parameters) => Promise<MediaStreamTrack>) {}

  async request(parameters: Parameters): Promise<void> {
    // A request that is under way may be about to change the held track: whoever wants it as it was has to say so.
    if (this.running === 0 && this.hasSkipRequest(parameters)) return;
    this.running += 1;
    try {
      const { id: trackId } = await this.requestTrack(parameters);
      const { track: _track, ...wanted } = parameters;
      this.previous = { wanted, trackId };
    } finally {
      this.running -= 1;
    }
  }

  hasSkipRequest({ track, ...wanted }: Parameters): boolean {
    // An unplugged device ends its track without a word.
    if (!this.previous || !track || track.readyState === 'ended' || track.id !== this.previous.trackId) return false;
    return compareStructural(this.previous.wanted, wanted);
  }

  /** The next request is made in any case. */
  clear(): void {
    this.previous = undefined;
  }
}
