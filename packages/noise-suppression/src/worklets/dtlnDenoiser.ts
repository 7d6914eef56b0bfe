/*
 * Cuts incoming blocks into frames of 512 samples, hands them to an asynchronous engine one at a
 * time and plays the results as they arrive. `process` collects input into one ring and reads from
 * the other; between them `schedule` and `denoise` call each other until the input ring holds no
 * whole frame. `init` has to store the engine's handle before any of this begins, and until then,
 * as after a failure or `destroy`, blocks are copied straight to the output. Problems are posted
 * once per kind, not once per block.
 */
import type { DtlnEngine } from './dtlnEngine';
import { SampleRing } from './sampleRing';

const FRAME_LENGTH = 512;
const SAMPLE_RATE = 16000;
/**
 * 32 whole frames are 16384 samples, about one second at 16000 Hz.
 */
const RING_CAPACITY = FRAME_LENGTH * 32;
const INIT_TIMEOUT_MS = 5000;

export type DtlnMessage =
  { type: 'ready' } | { type: 'warning' | 'error'; message: string; details: Record<string, unknown> };

export type DtlnDenoiserOptions = {
  engineModule: Promise<DtlnEngine>;
  /** Samples per second of the audio context. Only 16000 can be denoised. */
  sampleRate: number;
  post(message: DtlnMessage): void;
  now?: () => number;
};

/**
 * Denoises blocks of any length with an engine that answers later. Rings between the two keep the sound flowing, and
 * whatever fails, the user is heard: the input then passes through unchanged.
 */
export class DtlnDenoiser {
  private readonly now: () => number;
  private readonly initStartedAt: number;
  private engine: DtlnEngine | undefined;
  /**
   * Wrapped in an object, so that a handle of any value, even `undefined` or 0, counts as present.
   */
  private handle: { value: unknown } | undefined;
  private hasFailed = false;
  /**
   * True while the engine has a frame. One at a time keeps the results in order and lets the two
   * processing frames be reused.
   */
  private processing = false;
  private destroyed = false;

  /**
   * Separate from `processingInputFrame`, since new blocks go on filling this one while the engine
   * works on the other.
   */
  private readonly inputFrame = new Float32Array(FRAME_LENGTH);
  private inputFrameLength = 0;
  private readonly processingInputFrame = new Float32Array(FRAME_LENGTH);
  private readonly processingOutputFrame = new Float32Array(FRAME_LENGTH);
  private readonly inputRing = new SampleRing(RING_CAPACITY);
  private readonly outputRing = new SampleRing(RING_CAPACITY);

  private processedFrameCount = 0;
  private inputDroppedFrameCount = 0;
  private outputDroppedFrameCount = 0;
  /**
   * Input and output drops share `overload`, and a wrong sample rate and a slow start share
   * `start`, so whichever comes first silences the other.
   */
  private readonly posted = new Set<'start' | 'overload' | 'error'>();

  constructor(private readonly options: DtlnDenoiserOptions) {
    this.now = options.now ?? Date.now;
    this.initStartedAt = this.now();
    if (options.sampleRate === SAMPLE_RATE) void this.init(options.engineModule);
    else
      this.postOnce(
        'start',
        'warning',
        `DTLN expects ${SAMPLE_RATE} Hz mono input, received ${options.sampleRate} Hz. Falling back to passthrough.`,
        { expectedSampleRate: SAMPLE_RATE, actualSampleRate: options.sampleRate },
      );
  }

  process(input: Float32Array | undefined, output: Float32Array[]): void {
    const [first, ...others] = output;
    if (!first) return;
    if (!input) {
      for (const channel of output) channel.fill(0);
      return;
    }
    if (!this.canDenoise()) {
      for (const channel of output) channel.set(input);
      return;
    }
    // Collecting may complete a frame, which `schedule` then starts at once, but its result comes
    // after this call at the earliest. If the output ring holds less than a block, nothing is
    // taken from it and the input is played instead, so denoised sound comes later by that much.
    this.collect(input);
    this.schedule();
    if (!this.outputRing.read(first)) first.set(input);
    for (const channel of others) channel.set(first);
  }

  /**
   * Clearing `handle` keeps `schedule` from starting another frame; the result of one still under
   * way is discarded in `denoise`.
   */
  destroy(): void {
    if (this.destroyed) return;
    this.destroyed = true;
    this.inputFrameLength = 0;
    this.inputRing.clear();
    this.outputRing.clear();
    const { engine, handle } = this;
    this.handle = undefined;
    if (engine && handle) engine.destroy(handle.value).catch(() => {});
  }

  /**
   * `destroy` may run during either await, so `destroyed` is checked after both.
   */
  private async init(engineModule: Promise<DtlnEngine>) {
    try {
      const engine = await engineModule;
      if (this.destroyed) return;
      const value = await engine.create();
      if (this.destroyed) {
        // `destroy` ran before the handle was stored and could not release it, so that falls to
        // this place.
        engine.destroy(value).catch(() => {});
        return;
      }
      this.engine = engine;
      this.handle = { value };
      this.options.post({ type: 'ready' });
      this.schedule();
    } catch (error) {
      this.fail('DTLN init failed', error, { initElapsedMs: this.now() - this.initStartedAt });
    }
  }

  private canDenoise(): boolean {
    if (this.options.sampleRate !== SAMPLE_RATE || this.hasFailed || this.destroyed) return false;
    if (this.handle) return true;
    const initElapsedMs = this.now() - this.initStartedAt;
    // Checked as blocks come in, without a timer. The warning gives nothing up: a handle that
    // arrives later still starts the denoising.
    if (initElapsedMs >= INIT_TIMEOUT_MS)
      this.postOnce('start', 'warning', 'DTLN initialization is taking too long.', {
        initElapsedMs,
        timeoutMs: INIT_TIMEOUT_MS,
      });
    return false;
  }

  /** Blocks have another length than frames, so a frame may end within a block. */
  private collect(input: Float32Array) {
    for (let taken = 0; taken < input.length;) {
      // With blocks of 200 samples, two leave 400 in the frame. The third gives its first 112 to
      // complete it, and its other 88 begin the next.
      const part = input.subarray(taken, taken + FRAME_LENGTH - this.inputFrameLength);
      this.inputFrame.set(part, this.inputFrameLength);
      this.inputFrameLength += part.length;
      taken += part.length;
      if (this.inputFrameLength < FRAME_LENGTH) continue;
      // Reset before the write, so that a frame that finds no room is overwritten by the next. The
      // ring copies what it takes.
      this.inputFrameLength = 0;
      if (this.inputRing.write(this.inputFrame)) continue;
      this.inputDroppedFrameCount += 1;
      this.postOnce('overload', 'warning', 'DTLN processing is overloaded. Dropping buffered audio frames.', {
        droppedInputFrames: this.inputDroppedFrameCount,
        queuedInputSamples: this.inputRing.length,
        bufferCapacity: RING_CAPACITY,
      });
    }
  }

  private schedule() {
    const { engine, handle } = this;
    if (!engine || !handle || this.processing || this.hasFailed) return;
    if (!this.inputRing.read(this.processingInputFrame)) return;
    this.processing = true;
    void this.denoise(engine, handle.value);
  }

  /**
   * Never rejects because of the engine: a failure sets `hasFailed`, which stops the `schedule`
   * call at the end.
   */
  private async denoise(engine: DtlnEngine, handle: unknown) {
    try {
      await engine.denoise(handle, this.processingInputFrame, this.processingOutputFrame);
      if (!this.destroyed) this.takeOutput();
    } catch (error) {
      this.fail('DTLN processing failed', error, {
        processedFrameCount: this.processedFrameCount,
        queuedInputSamples: this.inputRing.length,
        queuedOutputSamples: this.outputRing.length,
      });
    }
    // Must come before `schedule`, which does nothing while this is true and would leave waiting
    // frames where they are.
    this.processing = false;
    this.schedule();
  }

  private takeOutput() {
    this.processedFrameCount += 1;
    if (this.outputRing.write(this.processingOutputFrame)) return;
    this.outputDroppedFrameCount += 1;
    this.postOnce('overload', 'warning', 'DTLN output buffer is full. Dropping processed audio frames.', {
      droppedOutputFrames: this.outputDroppedFrameCount,
      queuedOutputSamples: this.outputRing.length,
      bufferCapacity: RING_CAPACITY,
    });
  }

  private fail(message: string, error: unknown, details: Record<string, unknown>) {
    // After the end nobody is told of a failure.
    if (this.destroyed) return;
    this.hasFailed = true;
    const errorMessage = error instanceof Error ? error.message : String(error);
    this.postOnce('error', 'error', `${message}: ${errorMessage}`, { errorMessage, ...details });
  }

  private postOnce(
    kind: 'start' | 'overload' | 'error',
    type: 'warning' | 'error',
    message: string,
    details: Record<string, unknown>,
  ) {
    if (this.posted.has(kind)) return;
    this.posted.add(kind);
    this.options.post({ type, message, details });
  }
}
