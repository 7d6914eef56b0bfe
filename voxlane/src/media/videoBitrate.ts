import type { Resolution } from '../connection/connectionParameters';

/** Bits per second that a picture of up to so many pixels in width may take. */
const CEILINGS: readonly (readonly [width: number, bitrate: number])[] = [
  [64, 60_000],
  [128, 120_000],
  [256, 250_000],
  [384, 320_000],
  [426, 380_000],
  [640, 500_000],
  [848, 700_000],
  [1280, 1_000_000],
  [1920, 2_000_000],
  [Infinity, 4_000_000],
];

/** AV1 gives the same picture with less. */
const AV1_FACTOR = 0.6;

/** For a sound whose own limit nobody has noted. */
export const DEFAULT_AUDIO_BITRATE = 520_000;

/** `codec` is a MIME type, or empty while it isn't known. */
export function videoBitrateForWidth(width: number, codec = ''): number {
  const [, bitrate] = CEILINGS.find(([widest]) => width <= widest) ?? CEILINGS.at(-1)!;
  return Math.round(bitrate * (textContains(codec, 'av1') ? AV1_FACTOR : 1));
}

export function minVideoBitrate(codec?: string): number {
  return videoBitrateForWidth(0, codec);
}

export function maxVideoBitrate(codec?: string): number {
  return videoBitrateForWidth(Infinity, codec);
}

/** What is left to a client that only watches. */
export function degradedBitrate(kind: string): number {
  return kind === 'audio' ? 6000 : minVideoBitrate();
}

/** How many times smaller a track has to become to fit. 1 when it fits, or when a size isn't known. */
export function scaleForTrack(track: MediaStreamTrack, maxResolution: Resolution | undefined): number {
  if (!maxResolution) return 1;
  const { width = 0, height = 0 } = track.getSettings();
  return Math.max(width / maxResolution.width, height / maxResolution.height, 1);
}

export function bitrateForTrack(track: MediaStreamTrack, codec: string, scale: number): number {
  const { width } = track.getSettings();
  return width === undefined ? maxVideoBitrate(codec) : videoBitrateForWidth(width / scale, codec);
}

/** Compares without regard to letter case. What is missing contains nothing and is in nothing. */
export function textContains(text: string | undefined, part: string | undefined): boolean {
  return Boolean(text && part && text.toLowerCase().includes(part.toLowerCase()));
}
