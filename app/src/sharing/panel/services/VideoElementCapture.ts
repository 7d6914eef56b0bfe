import type { ShareStreamRequester } from '../model/shareContentMachine';

type CapturableElement = HTMLVideoElement & { captureStream?(): MediaStream };

/** A playing file as the source of a share. Each request gets a copy of the one capture, which runs on. */
export class VideoElementCapture implements ShareStreamRequester {
  readonly typeSourcePresentation = 'video';
  private stream: MediaStream | undefined;

  constructor(private readonly element: CapturableElement) {}

  /** The captured sound is always at full volume, whatever the element's controls say. */
  readonly getAudioVolume = () => (this.element.muted ? 0 : this.element.volume);

  async requestMediaStream(): Promise<MediaStream> {
    if (!this.element.captureStream) throw new Error('captureStream is not supported in this browser');
    this.stream ??= this.element.captureStream();
    if (this.stream.getVideoTracks()[0]?.readyState === 'live') return this.stream.clone();
    this.releaseCapture();
    throw new Error('Video capture has no live video track');
  }

  /** Nothing is ever pending. */
  cancelRequestMediaStream(): void {}

  releaseCapture(): void {
    for (const track of this.stream?.getTracks() ?? []) track.stop();
    this.stream = undefined;
  }
}
