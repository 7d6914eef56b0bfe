import { createCancelError } from '@pelora/async';
import type { BackgroundSource, VideoProcessor, VideoProcessorStartOptions } from '@pelora/video-processor';

/** Holds one processor from a start to its stop; the next start gets a new one, with a worker of its own. */
export class VideoProcessorService {
  private run: { processor?: VideoProcessor } | undefined;

  constructor(private readonly createProcessor: () => Promise<VideoProcessor>) {}

  async start(options: VideoProcessorStartOptions): Promise<MediaStreamTrack> {
    const run = (this.run ??= {});
    run.processor ??= await this.createProcessor();
    if (this.run !== run) throw createCancelError('VideoProcessorService');
    return run.processor.start(options);
  }

  /** Also breaks off a start. */
  async stop(): Promise<void> {
    const processor = this.run?.processor;
    this.run = undefined;
    await processor?.stop();
  }

  async setBackgroundSource(source: BackgroundSource): Promise<void> {
    await this.run?.processor?.setBackgroundSource(source);
  }
}
