import { compareStructural } from 'mobx';

type WithTrack = { track?: MediaStreamTrack };

/** Leaves out a request whose answer would be the track that the caller holds already. */
export class RequestTrackMemoized<Parameters extends WithTrack> {
  private previous: { parameters: Parameters; track: MediaStreamTrack } | undefined;

  constructor(private readonly requestTrack: (parameters: Parameters) => Promise<MediaStreamTrack>) {}

  async request(parameters: Parameters): Promise<void> {
    if (this.hasSkipRequest(parameters)) return;
    const track = await this.requestTrack(parameters);
    this.previous = { parameters, track };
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
