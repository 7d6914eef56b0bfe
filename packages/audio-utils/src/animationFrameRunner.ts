import { createFrameScheduler, type FrameScheduler } from './frameScheduler';

type AnimationFrameRunnerOptions = {
  /** False keeps the loop running while the page is hidden. */
  backgroundThrottling: boolean;
};

/** Calls back at a chosen rate, in time with the screen. One loop at a time. */
export class AnimationFrameRunner {
  /** The pending frame. */
  requestID: number | undefined;
  active = true;
  readonly runner: FrameScheduler;
  /** Grows with each loop and each cancellation, so that a loop whose callback takes its time knows when it is over. */
  private loopId = 0;

  constructor({ backgroundThrottling }: AnimationFrameRunnerOptions = { backgroundThrottling: true }) {
    this.runner = createFrameScheduler(backgroundThrottling);
  }

  /** `fps`: calls a second. `maxFrames`: the loop ends after so many. */
  run(callback: (time: number) => void, fps = 60, maxFrames?: number): void {
    const pacer = new FramePacer(fps, maxFrames);
    const tick = (time: number) => {
      if (pacer.hasEnded) {
        this.cancelRequest();
        return;
      }
      this.request(tick);
      if (pacer.isDue(time)) callback(time);
    };
    this.cancelRequest();
    this.request(tick);
  }

  /** Like `run`, but the next frame waits for the callback. */
  runAsync(callback: (time: number) => Promise<void>, fps = 60, maxFrames?: number): void {
    const pacer = new FramePacer(fps, maxFrames);
    const tick = async (time: number) => {
      if (pacer.hasEnded) {
        this.cancelRequest();
        return;
      }
      try {
        if (pacer.isDue(time)) await callback(time);
      } finally {
        if (loopId === this.loopId) this.request(start);
      }
    };
    const start = (time: number) => void tick(time);
    this.cancelRequest();
    const { loopId } = this;
    this.request(start);
  }

  request(tick: (time: number) => void): void {
    if (this.requestID !== undefined) this.runner.offRestart(this.requestID);
    if (!this.active) return;
    const requestID = this.runner.requestAnimationFrame(tick);
    this.requestID = requestID;
    this.runner.whenRestarted(requestID, () => {
      this.runner.cancelAnimationFrame(requestID);
      this.request(tick);
    });
  }

  cancelRequest(): void {
    this.loopId += 1;
    if (this.requestID === undefined) return;
    this.runner.cancelAnimationFrame(this.requestID);
    this.runner.offRestart(this.requestID);
    this.requestID = undefined;
  }

  /** Ends the loop, and allows a new one after `deactivate`. */
  activate(): void {
    this.cancelRequest();
    this.active = true;
  }

  /** Ends the loop, and no other starts before `activate`. */
  deactivate(): void {
    this.cancelRequest();
    this.active = false;
  }
}

/** Picks the frames that keep to a rate. They stay on the grid of its interval instead of drifting. */
class FramePacer {
  private readonly interval: number;
  private lastTime = 0;
  private count = 0;

  constructor(
    fps: number,
    private readonly maxFrames: number | undefined,
  ) {
    this.interval = 1000 / fps;
  }

  get hasEnded(): boolean {
    return Boolean(this.maxFrames) && this.count >= this.maxFrames!;
  }

  isDue(time: number): boolean {
    const elapsed = time - this.lastTime;
    if (elapsed <= this.interval) return false;
    this.lastTime = time - (elapsed % this.interval);
    this.count += 1;
    return true;
  }
}
