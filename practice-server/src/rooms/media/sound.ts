/** Per second. */
const SAMPLE_RATE = 48_000;
/** 10 ms of one channel, the piece in which sound comes and goes. */
export const BLOCK_LENGTH = SAMPLE_RATE / 100;
export type Block = Int16Array;

const NOTE_BLOCKS = 25;
const PAUSE_BLOCKS = 75;
const LOUDNESS = 4000;
/** Half tones above the lowest note, by digit: a scale without false neighbours. */
const SCALE = [0, 2, 4, 7, 9, 12, 14, 16, 19, 21];

/** Sound of any rate and number of channels as one block. */
export function toBlock(samples: Int16Array, channels: number): Block {
  const length = samples.length / channels;
  if (length === BLOCK_LENGTH && channels === 1) return samples;
  return Int16Array.from(
    { length: BLOCK_LENGTH },
    (_, at) => samples[Math.floor((at * length) / BLOCK_LENGTH) * channels]!,
  );
}

/** Evens out how sound arrives. What comes too early for too long is dropped. */
export class SoundQueue {
  readonly #blocks: Block[] = [];

  add(block: Block): void {
    this.#blocks.push(block);
    if (this.#blocks.length > 10) this.#blocks.shift();
  }

  take(): Block | undefined {
    return this.#blocks.shift();
  }
}

export function mix(blocks: readonly Block[]): Block {
  const mixed = new Int16Array(BLOCK_LENGTH);
  for (const block of blocks)
    for (let at = 0; at < BLOCK_LENGTH; at += 1)
      mixed[at] = Math.max(-32_768, Math.min(32_767, mixed[at]! + block[at]!));
  return mixed;
}

/** One note for each digit of a number, then a pause, over and over: each room can be told by its tune. */
export function playTune(number: string, position: number): Block {
  const block = new Int16Array(BLOCK_LENGTH);
  const digits = number.replaceAll(/\D/g, '') || '0';
  const at = position % (digits.length * NOTE_BLOCKS + PAUSE_BLOCKS);
  const digit = digits[Math.floor(at / NOTE_BLOCKS)];
  if (digit === undefined) return block;
  const frequency = 262 * 2 ** (SCALE[Number(digit)]! / 12);
  const start = (at % NOTE_BLOCKS) * BLOCK_LENGTH;
  return block.map((_, index) => {
    const swell = Math.sin((Math.PI * (start + index)) / (NOTE_BLOCKS * BLOCK_LENGTH));
    return LOUDNESS * swell * Math.sin((2 * Math.PI * frequency * (start + index)) / SAMPLE_RATE);
  });
}
