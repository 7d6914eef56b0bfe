/*
 * Wraps a `MediaRecorder` and an analyser around the same track, so that a recording can be
 * measured while it runs. `createAudioRecorder` picks a supported format first; then `start` opens
 * the audio context and begins recording, and `stop` lets the last data through while `dispose`
 * silences the callbacks.
 */
import { createAudioContext } from '@pelora/audio-utils';
import { noop } from '@pelora/utils';

const AUDIO_RECORDER_TIMESLICE_MS = 100;
/**
 * In order of preference: the first type the browser supports is taken.
 */
const AUDIO_RECORDER_MIME_TYPES = ['audio/webm;codecs=opus', 'audio/ogg;codecs=opus', 'audio/webm', 'audio/mp4'];
const FFT_SIZE = 512;

export type RecorderCallbacks = { onData(blob: Blob): void; onStop(): void; onError(): void };

/** Records a track, and tells how loud it is meanwhile. */
export class AudioLevelRecorder {
  readonly mimeType: string;
  private readonly stream: MediaStream;
  private readonly recorder: MediaRecorder;
  /**
   * One signal removes the three recorder listeners together and also marks the recorder as
   * disposed.
   */
  private readonly listening = new AbortController();
  private audioContext: AudioContext | undefined;
  private analyser: AnalyserNode | undefined;

  constructor(
    track: MediaStreamTrack,
    private readonly callbacks: RecorderCallbacks,
    mimeType: string,
  ) {
    this.stream = new MediaStream([track]);
    this.recorder = new MediaRecorder(this.stream, { mimeType });
    // The browser may name the type more precisely than it was asked for; the requested one serves
    // if it reports nothing.
    this.mimeType = this.recorder.mimeType || mimeType;
    const { signal } = this.listening;
    this.recorder.addEventListener('dataavailable', ({ data }) => callbacks.onData(data), { signal });
    this.recorder.addEventListener('stop', () => callbacks.onStop(), { signal });
    this.recorder.addEventListener('error', () => callbacks.onError(), { signal });
  }

  start(): void {
    this.audioContext = createAudioContext();
    this.analyser = new AnalyserNode(this.audioContext, { fftSize: FFT_SIZE });
    this.audioContext.createMediaStreamSource(this.stream).connect(this.analyser);
    this.audioContext.resume().catch(() => {
      // Closing the context in `dispose` can make a pending `resume` reject, which is no recording
      // error.
      if (!this.listening.signal.aborted) this.callbacks.onError();
    });
    this.recorder.start(AUDIO_RECORDER_TIMESLICE_MS);
  }

  /** The root mean square of this moment's samples. */
  getLevel(): number {
    if (!this.analyser) return 0;
    const samples = new Float32Array(FFT_SIZE);
    this.analyser.getFloatTimeDomainData(samples);
    // The root of the summed squares divided by the root of their count: 512 samples of 0.5 give
    // 0.5, and silence gives 0.
    return Math.hypot(...samples) / Math.sqrt(FFT_SIZE);
  }

  /** The last data and `onStop` follow. */
  stop(): void {
    // Calling `stop` on an inactive `MediaRecorder` may throw, and `dispose` also comes here after
    // a normal stop.
    if (this.recorder.state !== 'inactive') this.recorder.stop();
  }

  /** No callback follows. */
  dispose(): void {
    // Has to come first, since the `stop` at the end would otherwise still deliver data and
    // `onStop`.
    this.listening.abort();
    this.audioContext?.close().catch(noop);
    this.audioContext = undefined;
    this.analyser = undefined;
    this.stop();
  }
}

/** Nothing where the browser can't record sound. */
export function createAudioRecorder(
  track: MediaStreamTrack,
  callbacks: RecorderCallbacks,
): AudioLevelRecorder | undefined {
  if (typeof MediaRecorder === 'undefined') return undefined;
  const mimeType = AUDIO_RECORDER_MIME_TYPES.find((type) => MediaRecorder.isTypeSupported(type));
  return mimeType ? new AudioLevelRecorder(track, callbacks, mimeType) : undefined;
}
