/**
 * Cuts encoded pictures into packets of 188 bytes. Two tables come first, the one leading to the
 * other and that to the video, then one timed unit for each picture. Calls share no state, so each
 * result can be played by itself.
 */
const PACKET_SIZE = 188;
const PAYLOAD_SIZE = 184;
const PIDS = { programs: 0, tracks: 0x10_00, video: 0x1_00 };
const H264_TRACK = 0x1b;
const TICKS_PER_MS = 90;

/** `time` is in ms. */
export type TimedPicture = { bytes: Uint8Array; time: number };

/** An MPEG transport stream with one track of H.264. */
export function toTransportStream(pictures: readonly TimedPicture[]): Buffer {
  const programs = toTable(0, [0, 1, ...toPid(PIDS.tracks)]);
  const tracks = toTable(2, [...toPid(PIDS.video), 0xf0, 0, H264_TRACK, ...toPid(PIDS.video), 0xf0, 0]);
  return Buffer.concat([
    ...toPackets(PIDS.programs, [programs]),
    ...toPackets(PIDS.tracks, [tracks]),
    ...toPackets(PIDS.video, pictures.map(toVideoUnit)),
  ]);
}

const toPid = (pid: number) => [0xe0 | (pid >> 8), pid & 0xff];

function toTable(id: number, entries: number[]): Buffer {
  // The length counts what follows it: five bytes, the entries and four of checksum. Four bytes of
  // entries give 13.
  const section = [id, 0xb0, entries.length + 9, 0, 1, 0xc1, 0, 0, ...entries];
  const table = Buffer.alloc(PAYLOAD_SIZE, 0xff);
  table.set([0, ...section]);
  table.writeInt32BE(toChecksum(section), section.length + 1);
  return table;
}

function toChecksum(bytes: number[]): number {
  let sum = -1;
  for (const byte of bytes) {
    sum ^= byte << 24;
    for (let bit = 0; bit < 8; bit += 1) sum = sum < 0 ? (sum << 1) ^ 0x04_c1_1d_b7 : sum << 1;
  }
  return sum;
}

function toVideoUnit({ bytes, time }: TimedPicture): Buffer {
  // A length of 0 says that the unit lasts until the next one.
  const header = Buffer.from([0, 0, 1, 0xe0, 0, 0, 0x80, 0x80, 5, 0, 0, 0, 0, 0]);
  // The time stamp has 33 bits, in three pieces that each end with a 1.
  const piece = (shift: number, length: number) =>
    (Math.floor((time * TICKS_PER_MS) / 2 ** shift) % 2 ** length) * 2 + 1;
  header.writeUInt8(0x20 | piece(30, 3), 9);
  header.writeUInt16BE(piece(15, 15), 10);
  header.writeUInt16BE(piece(0, 15), 12);
  return Buffer.concat([header, bytes]);
}

function* toPackets(pid: number, units: Buffer[]): Generator<Buffer> {
  let counter = 0;
  for (const unit of units)
    for (let from = 0; from < unit.length; from += PAYLOAD_SIZE) {
      const payload = unit.subarray(from, from + PAYLOAD_SIZE);
      const filling = PAYLOAD_SIZE - payload.length;
      const packet = Buffer.allocUnsafe(PACKET_SIZE).fill(0xff);
      packet.set([0x47, (from === 0 ? 0x40 : 0) | (pid >> 8), pid & 0xff, (filling ? 0x30 : 0x10) | (counter++ % 16)]);
      // Must precede the payload: with a filling of 1, the second zero lands on the payload's
      // first byte, which is then written over it. A rest of 16 bytes has a filling of 168,
      // announced as 167.
      if (filling) packet.set([filling - 1, 0], 4);
      packet.set(payload, 4 + filling);
      yield packet;
    }
}
