import { compareStructural } from 'mobx';

type WithTrack = { track?: MediaStreamTrack };

/** Leaves out a request whose answer would be the track that the caller holds already. */
export class RequestTrackMemoized<Parameters extends WithTrack> {
  private previous: { parameters: Parameters; track: MediaStreamTrack } | undefined;
  private running = 0;

  constructor(private readonly requestTrack: (parameters: Parameters) => Promise<MediaStreamTrack>) {}

  async request(parameters: Parameters): Promise<void> {
    // A request that is under way may be about to change the held track: whoever wants it as it was has to say so.
    if (this.running === 0 && this.hasSkipRequest(parameters)) return;
    this.running += 1;
    try {
      const track = await this.requestTrack(parameters);
      this.previous = { parameters, track };
    } finally {
      this.running -= 1;
    }
  }

  hasSkipRequest({ track, ...wanted }: Parameters): boolean {
    // An unplugged device ends its track without a word.
    if (!this.previous || !track || track.readyState === 'ended' || track.id !== this.previous.track.id) return false;
    const { track: _track, ...previous } = this.previous.parameters;
    return compareStructural(previous, wanted);
  }

  /** The next request is made in any case. */
  clear(): void {
    this.previous = undefined;
  }
}
