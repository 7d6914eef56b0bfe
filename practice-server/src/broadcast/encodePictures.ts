import type { Frame } from '../rooms/picture/frame';
import { NalWriter } from './NalWriter';

/** Constrained Baseline at level 3.1, as a playlist names it. */
export const CODEC = 'avc1.42c01f';

const BLOCK = 16;
const HEADERS = { delimiter: 0x09, sequence: 0x67, picture: 0x68, keySlice: 0x65, slice: 0x41 };
const SLICE_TYPES = { key: 7, predicted: 5 };
/** The number of the uncompressed block in each kind of slice. */
const RAW_BLOCK = { key: 25, predicted: 30 };

/**
 * H.264 without any compression but one: after the first picture, a block that hasn't changed is skipped. Takes at most
 * 256 frames of one size, whose width is a multiple of 16, and gives the bytes of each.
 */
export function* encodePictures(frames: Iterable<Frame>): Generator<Buffer> {
  let before: Buffer[] = [];
  let number = 0;
  for (const frame of frames) {
    const blocks = cutIntoBlocks(frame);
    const delimiter = new NalWriter(HEADERS.delimiter).fixed(3, 7).finish();
    const parameters = number === 0 ? [writeSequenceParameters(frame), writePictureParameters()] : [];
    yield Buffer.concat([delimiter, ...parameters, writeSlice(number, blocks, before)]);
    before = blocks;
    number += 1;
  }
}

function writeSequenceParameters({ width, height }: Frame): Buffer {
  const rows = Math.ceil(height / BLOCK);
  return new NalWriter(HEADERS.sequence)
    .fixed(24, 0x42_c0_1f)
    .golomb(0, 4, 2, 1) // its id; picture numbers of 8 bits; shown in the order sent; one reference picture
    .fixed(1, 0) // no gaps in the numbers
    .golomb(width / BLOCK - 1, rows - 1)
    .fixed(3, 0b111) // whole frames; direct inference; cropped
    .golomb(0, 0, 0, (rows * BLOCK - height) / 2)
    .fixed(1, 0) // no hints for the display
    .finish();
}

function writePictureParameters(): Buffer {
  return new NalWriter(HEADERS.picture)
    .golomb(0, 0) // its id, and that of the sequence
    .fixed(2, 0) // plain entropy coding; no fields
    .golomb(0, 0, 0) // one slice group; one reference in each list
    .fixed(3, 0) // no weights
    .golomb(0, 0, 0) // the usual quantisers
    .fixed(3, 0b100) // slices may turn deblocking off
    .finish();
}

function writeSlice(number: number, blocks: Buffer[], before: Buffer[]): Buffer {
  const kind = number === 0 ? 'key' : 'predicted';
  const slice = new NalWriter(kind === 'key' ? HEADERS.keySlice : HEADERS.slice);
  slice.golomb(0, SLICE_TYPES[kind], 0).fixed(8, number);
  // References are kept and ordered in the usual way.
  if (kind === 'key') slice.golomb(0).fixed(2, 0);
  else slice.fixed(3, 0);
  slice.golomb(0, 1); // the same quantiser; no deblocking

  let skipped = 0;
  for (const [at, block] of blocks.entries()) {
    if (before[at]?.equals(block)) {
      skipped += 1;
      continue;
    }
    if (kind === 'predicted') slice.golomb(skipped);
    skipped = 0;
    slice.golomb(RAW_BLOCK[kind]).samples(block);
  }
  if (skipped > 0) slice.golomb(skipped);
  return slice.finish();
}

/** Row by row, each block with its brightness and then both colours. The last line fills up the last row. */
function cutIntoBlocks({ width, height, data }: Frame): Buffer[] {
  const layers = [
    { start: 0, shared: 1 },
    { start: width * height, shared: 2 },
    { start: width * height * 1.25, shared: 2 },
  ];
  const blocks: Buffer[] = [];
  for (let top = 0; top < height; top += BLOCK)
    for (let left = 0; left < width; left += BLOCK) {
      const block = Buffer.allocUnsafe(BLOCK * BLOCK * 1.5);
      let to = 0;
      for (const { start, shared } of layers) {
        const side = BLOCK / shared;
        for (let y = 0; y < side; y += 1) {
          const line = Math.min(top / shared + y, height / shared - 1);
          const from = start + (line * width + left) / shared;
          for (let x = 0; x < side; x += 1) block[to++] = data[from + x]!;
        }
      }
      blocks.push(block);
    }
  return blocks;
}
