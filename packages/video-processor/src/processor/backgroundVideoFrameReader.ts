/*
 * Plays a background video in an element, captures the element as a stream and reads frames from
 * its video track. `init` has to come first, since `update` goes on with the element made there.
 * `reset` gives up reader, stream and element.
 */
import { readFrames } from '../insertableStreams';
import { createVideoElement, releaseVideoElement } from '../videoElement';

/** Plays a video over and over and gives its frames. Whoever reads a frame closes it. */
export class BackgroundVideoFrameReader {
  private videoElement: HTMLVideoElement | undefined;
  private stream: MediaStream | undefined;
  private frameReader: ReadableStreamDefaultReader<VideoFrame> | undefined;

  constructor(private source: string) {}

  isInitialized(source: string): boolean {
    return Boolean(this.frameReader) && source === this.source;
  }

  async init(): Promise<void> {
    this.videoElement = await createVideoElement({ source: this.source });
    this.initFrameReader();
  }

  /** Goes on with another video in the same element. Of several updates at once the last one holds. */
  async update(source: string): Promise<void> {
    // Set before the first wait, so that an earlier update finds another address here when it goes
    // on, and leaves off.
    this.source = source;
    await this.cleanFrameReader();
    if (this.source !== source) return;
    const { videoElement } = this;
    if (!videoElement) throw new Error('videoElement is not initialized');
    videoElement.pause();
    videoElement.src = source;
    await videoElement.play();
    if (this.source === source) this.initFrameReader();
  }

  async readFrame(): Promise<VideoFrame | undefined> {
    // There is no reader while an update is under way; the result is then undefined.
    return (await this.frameReader?.read())?.value;
  }

  async reset(): Promise<void> {
    const { videoElement } = this;
    // Taken away before the wait: an update still under way then throws instead of reading from a
    // released element.
    this.videoElement = undefined;
    await this.cleanFrameReader();
    releaseVideoElement(videoElement);
  }

  private initFrameReader() {
    if (!this.videoElement) throw new Error('videoElement is not initialized. Call initVideo() first');
    this.stream = this.videoElement.captureStream();
    const [track] = this.stream.getVideoTracks();
    if (!track) throw new Error('The background video has no picture');
    this.frameReader = readFrames(track);
  }

  private async cleanFrameReader() {
    const { frameReader, stream } = this;
    this.frameReader = undefined;
    this.stream = undefined;
    // A failed cancel is passed over, so that the tracks are stopped all the same.
    await frameReader?.cancel().catch(() => {});
    for (const track of stream?.getTracks() ?? []) track.stop();
  }
}
