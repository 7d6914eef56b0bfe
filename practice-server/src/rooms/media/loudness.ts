import type { Block } from './sound';

/** Milliseconds for which a sound counts: longer than a pause between two words, or two beeps. */
const MEMORY = 1500;
const FULL_SCALE = 32_768;

/** How loud somebody has been just now, from 0 to 100. */
export class Loudness {
  #peak = 0;
  #heardAt = -Infinity;

  hear(block: Block): void {
    const peak = block.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    const level = Math.round((100 * peak) / FULL_SCALE);
    if (level < this.level) return;
    this.#peak = level;
    this.#heardAt = performance.now();
  }

  get level(): number {
    return performance.now() - this.#heardAt < MEMORY ? this.#peak : 0;
  }
}
