import { createFrame, type Frame } from '../rooms/picture/frame';
import { drawRoom } from '../rooms/picture/roomPicture';
import { CODEC, encodePictures } from './encodePictures';
import { toTransportStream } from './transportStream';

const SEGMENT_MS = 2000;
const PICTURE_MS = 100;
const LISTED_SEGMENTS = 10;
/** Widths by height. Anything larger would hold up the thread that also mixes the calls. */
const WIDTHS = new Map([
  [180, 320],
  [240, 432],
  [360, 640],
]);

/** A drawn live picture without sound, as HLS. Nothing is made before somebody asks for it. */
export class Broadcast {
  /** In ms since the epoch. It has run long enough to fill a playlist. */
  readonly start = Date.now() - LISTED_SEGMENTS * SEGMENT_MS;
  /** By their number, and then by height. */
  readonly #segments = new Map<number, Map<number, Buffer>>();

  constructor(
    private readonly title: string,
    private readonly codec = CODEC,
  ) {}

  listQualities(): string {
    const qualities = [...WIDTHS].flatMap(([height, width]) => [
      `#EXT-X-STREAM-INF:BANDWIDTH=${width * height * 20},RESOLUTION=${width}x${height},CODECS="${this.codec}"`,
      `${height}/index.m3u8`,
    ]);
    return toPlaylist(qualities);
  }

  listSegments(height: number): string | undefined {
    if (!WIDTHS.has(height)) return undefined;
    const first = this.#firstListed;
    const seconds = SEGMENT_MS / 1000;
    const segments = Array.from({ length: LISTED_SEGMENTS }, (_, at) => `#EXTINF:${seconds},\n${first + at}.ts`);
    return toPlaylist([`#EXT-X-TARGETDURATION:${seconds}`, `#EXT-X-MEDIA-SEQUENCE:${first}`, ...segments]);
  }

  /** Nothing for one that isn't listed. */
  findSegment(height: number, number: number): Buffer | undefined {
    const first = this.#firstListed;
    for (const kept of this.#segments.keys()) if (kept < first) this.#segments.delete(kept);
    const width = WIDTHS.get(height);
    const isListed = number >= first && number < first + LISTED_SEGMENTS;
    if (!width || !isListed) return undefined;

    const qualities = this.#segments.get(number) ?? new Map<number, Buffer>();
    const segment = qualities.get(height) ?? this.#makeSegment(createFrame(width, height), number * SEGMENT_MS);
    this.#segments.set(number, qualities.set(height, segment));
    return segment;
  }

  get #firstListed(): number {
    return Math.floor((Date.now() - this.start) / SEGMENT_MS) - LISTED_SEGMENTS;
  }

  #makeSegment(frame: Frame, start: number): Buffer {
    const pictures = [...encodePictures(this.#draw(frame, start))];
    return toTransportStream(pictures.map((bytes, at) => ({ bytes, time: start + at * PICTURE_MS })));
  }

  *#draw(frame: Frame, start: number): Generator<Frame> {
    for (let time = start; time < start + SEGMENT_MS; time += PICTURE_MS) {
      drawRoom(frame, [{ name: this.title, caption: `${this.title} ${Math.floor(time / 1000)}` }], time);
      yield frame;
    }
  }
}

const toPlaylist = (lines: string[]) => ['#EXTM3U', '#EXT-X-VERSION:3', ...lines, ''].join('\n');
