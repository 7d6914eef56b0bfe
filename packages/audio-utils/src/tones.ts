/** The low and the high frequency of each telephone key in Hz. "." sounds like "#" and "@" like "*". */
export const DTMF_TONES: ReadonlyMap<string, readonly [low: number, high: number]> = new Map([
  ['1', [697, 1209]],
  ['2', [697, 1336]],
  ['3', [697, 1477]],
  ['4', [770, 1209]],
  ['5', [770, 1336]],
  ['6', [770, 1477]],
  ['7', [852, 1209]],
  ['8', [852, 1336]],
  ['9', [852, 1477]],
  ['*', [941, 1209]],
  ['0', [941, 1336]],
  ['#', [941, 1477]],
  ['.', [941, 1477]],
  ['@', [941, 1209]],
]);

/** Fails for a key that has no tone. */
export function createToneBuffer(
  audioContext: BaseAudioContext,
  tone: string,
  durationInSeconds: number,
  volume = 1,
): AudioBuffer {
  const frequencies = DTMF_TONES.get(tone);
  if (!frequencies) throw new Error(`The key "${tone}" has no tone`);
  const { sampleRate } = audioContext;
  const buffer = audioContext.createBuffer(1, sampleRate * durationInSeconds, sampleRate);
  const samples = buffer.getChannelData(0);
  const [low, high] = frequencies.map((frequency) => (2 * Math.PI * frequency) / sampleRate) as [number, number];
  for (let index = 0; index < samples.length; index += 1)
    samples[index] = (volume * (Math.sin(low * index) + Math.sin(high * index))) / 2;
  return buffer;
}
