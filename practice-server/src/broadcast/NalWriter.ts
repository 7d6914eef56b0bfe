/** Writes one unit of an H.264 byte stream, bit by bit. */
export class NalWriter {
  readonly #chunks: Uint8Array[] = [];
  /** Written since the last samples. */
  #bytes: number[];
  #bits = 0;
  #bitCount = 0;

  constructor(header: number) {
    this.#bytes = [0, 0, 0, 1, header];
  }

  fixed(length: number, value: number): this {
    for (let bit = length - 1; bit >= 0; bit -= 1) {
      this.#bits = (this.#bits << 1) | ((value >> bit) & 1);
      this.#bitCount += 1;
      if (this.#bitCount === 8) this.#endByte();
    }
    return this;
  }

  /** Each in the code of variable length. A signed zero is written like an unsigned one. */
  golomb(...values: number[]): this {
    for (const value of values) {
      const length = 32 - Math.clz32(value + 1);
      this.fixed(length - 1, 0).fixed(length, value + 1);
    }
    return this;
  }

  /** They begin at a whole byte, and aren't escaped: none may be below 4. */
  samples(values: Uint8Array): void {
    this.#align();
    this.#chunks.push(Uint8Array.from(this.#bytes), values);
    this.#bytes = [];
  }

  finish(): Buffer {
    this.fixed(1, 1).#align();
    return Buffer.concat([...this.#chunks, Uint8Array.from(this.#bytes)]);
  }

  #align(): void {
    this.fixed((8 - this.#bitCount) % 8, 0);
  }

  #endByte(): void {
    const looksLikeStartCode = this.#bits <= 3 && this.#bytes.at(-1) === 0 && this.#bytes.at(-2) === 0;
    if (looksLikeStartCode) this.#bytes.push(3);
    this.#bytes.push(this.#bits);
    this.#bits = 0;
    this.#bitCount = 0;
  }
}
