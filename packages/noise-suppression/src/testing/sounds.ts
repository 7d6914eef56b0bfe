export const SAMPLE_RATE = 48_000;

/** The same noise every time, from -1 to 1. */
export function makeNoise(length: number) {
  let seed = 1;
  return new Float32Array(length).map(() => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed / 1_073_741_824 - 1;
  });
}

/** A sung vowel: pulses of the vocal cords that ring in the three lowest resonances of the mouth. */
export function makeVoice(length: number) {
  const rings = [700, 1220, 2600].map((frequency) => {
    const radius = Math.exp((-Math.PI * 100) / SAMPLE_RATE);
    return { rise: 2 * radius * Math.cos((2 * Math.PI * frequency) / SAMPLE_RATE), fall: radius ** 2, last: [0, 0] };
  });
  let phase = 0;
  const voice = new Float32Array(length).map((_, index) => {
    const time = index / SAMPLE_RATE;
    phase += (120 + 15 * Math.sin(16 * time)) / SAMPLE_RATE;
    let value = phase >= 1 ? 1 : 0;
    phase %= 1;
    for (const ring of rings) {
      const [last = 0, beforeLast = 0] = ring.last;
      value += ring.rise * last - ring.fall * beforeLast;
      ring.last = [value, last];
    }
    return value * Math.abs(Math.sin(12 * time));
  });
  const peak = voice.reduce((most, value) => Math.max(most, Math.abs(value)), 0);
  return voice.map((value) => value / peak / 2);
}
