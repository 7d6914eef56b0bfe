const REPORT_INTERVAL_MS = 1000;

/** Counts frames and tells about once a second how many a second there were. */
export class FpsMeter {
  private prevTime = 0;
  private frames = 0;

  constructor(private readonly now: () => number = () => performance.now()) {}

  /** Starts anew, so that the time before the first frame slows no rate down. */
  begin(): void {
    this.prevTime = this.now();
    this.frames = 0;
  }

  end(report: (fps: number) => void): void {
    this.frames += 1;
    const now = this.now();
    if (now < this.prevTime + REPORT_INTERVAL_MS) return;
    const fps = (this.frames * 1000) / (now - this.prevTime);
    this.prevTime = now;
    this.frames = 0;
    report(fps);
  }
}
