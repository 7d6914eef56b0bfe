/** A queue of samples in one array that is never replaced: rendering sound must not allocate. */
export class SampleRing {
  private readonly samples: Float32Array;
  private readIndex = 0;
  private writeIndex = 0;
  private queued = 0;

  constructor(readonly capacity: number) {
    this.samples = new Float32Array(capacity);
  }

  get length(): number {
    return this.queued;
  }

  /** All or nothing: false when there is no room for the whole `source`. */
  write(source: Float32Array): boolean {
    if (this.queued + source.length > this.capacity) return false;
    const untilEnd = Math.min(source.length, this.capacity - this.writeIndex);
    this.samples.set(source.subarray(0, untilEnd), this.writeIndex);
    this.samples.set(source.subarray(untilEnd), 0);
    this.writeIndex = (this.writeIndex + source.length) % this.capacity;
    this.queued += source.length;
    return true;
  }

  /** Fills the whole `target`, or leaves it as it is and gives false. */
  read(target: Float32Array): boolean {
    if (this.queued < target.length) return false;
    const untilEnd = Math.min(target.length, this.capacity - this.readIndex);
    target.set(this.samples.subarray(this.readIndex, this.readIndex + untilEnd), 0);
    target.set(this.samples.subarray(0, target.length - untilEnd), untilEnd);
    this.readIndex = (this.readIndex + target.length) % this.capacity;
    this.queued -= target.length;
    return true;
  }

  clear(): void {
    this.readIndex = 0;
    this.writeIndex = 0;
    this.queued = 0;
  }
}
