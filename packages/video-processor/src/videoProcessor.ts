import type { BackgroundSource } from './processor/backgroundSource';

export type VideoProcessorStartOptions = {
  /** Stays as it is: the processor works on a clone. */
  videoTrack: MediaStreamTrack;
  backgroundSource?: BackgroundSource;
  /** Called about once a second with the frames of that second. */
  onChangeFps(fps: number): void;
  /**
   * Called when processing has ended by itself after a successful start. The processed track then has ended or shows
   * its last frame for ever, so whoever sends it must take another.
   */
  onStopped?(error: unknown): void;
};

/** Changes what is behind the person in front of a camera. */
export interface VideoProcessor {
  /** Gives the processed track. A running start is stopped first. */
  start(options: VideoProcessorStartOptions): Promise<MediaStreamTrack>;
  stop(): Promise<void>;
  /**
   * Also takes effect while running. An image that can't be shown stops the processor; a video that can't leaves the
   * background black.
   */
  setBackgroundSource(source: BackgroundSource): Promise<void>;
}
