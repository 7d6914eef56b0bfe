import { buildInAudioContext } from './audioContext';
import { audioUtilsLogger } from './logger';

const VOLUME_FFT_SIZE = 32;

const log = audioUtilsLogger.extend('initAnalyser');
const logVolume = audioUtilsLogger.extend('resolveVolumeMediaStream');

type AnalyserLife = {
  /** A page that nobody has touched yet hears nothing before this is called from a user's action. */
  resume(): Promise<void>;
  /** Later calls do no harm. */
  destroy(): Promise<void>;
};

type AnalyserOptions = {
  /** Each reading keeps most of the one before it. That calms a drawn meter, but a slow reader would hear the past. */
  isSmoothed?: boolean;
};

export type Analyser = AnalyserLife & {
  /** How strong each frequency is at this moment, the lowest first. Every call fills the same array. */
  getDataArray(): Uint8Array<ArrayBuffer>;
};

/** Reads the frequencies of a stream. `fftSize` is twice the number of values; the browser's default is 2048. */
export function initAnalyser(
  stream: MediaStream,
  fftSize?: number,
  { isSmoothed = true }: AnalyserOptions = {},
): Analyser {
  const opened = buildInAudioContext((audioContext) => {
    const analyser = audioContext.createAnalyser();
    if (fftSize) analyser.fftSize = fftSize;
    if (!isSmoothed) analyser.smoothingTimeConstant = 0;
    audioContext.createMediaStreamSource(stream).connect(analyser);
    return { audioContext, analyser };
  });
  const dataArray = new Uint8Array(opened.analyser.frequencyBinCount);
  let current: typeof opened | undefined = opened;
  log('init', dataArray.length);
  return {
    getDataArray() {
      current?.analyser.getByteFrequencyData(dataArray);
      return dataArray;
    },
    async resume() {
      await current?.audioContext.resume();
    },
    async destroy() {
      const closed = current;
      current = undefined;
      await closed?.audioContext.close();
    },
  };
}

export type VolumeMeter = AnalyserLife & {
  /** 0 to 100. */
  getVolume(): number;
};

export function resolveVolumeMediaStream(stream: MediaStream, options?: AnalyserOptions): VolumeMeter {
  const { getDataArray, resume, destroy } = initAnalyser(stream, VOLUME_FFT_SIZE, options);
  return {
    getVolume() {
      const values = getDataArray();
      const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
      logVolume('volume', mean);
      return Math.min(mean, 100);
    },
    resume,
    destroy,
  };
}
