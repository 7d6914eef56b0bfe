/*
 * Turns the type and detail codes of hls.js errors into the player's own error with a cause, a
 * severity and a readable text. One table is looked up by detail for text and severity, another by
 * type for the cause. The lookups are independent and each has a fallback, so an unfamiliar code
 * still gives a complete error.
 */
import type { ErrorDetails } from 'hls.js';

/**
 * Each key must equal its value, because the type below is made from the keys and also describes
 * the values.
 */
export const HlsErrorCause = {
  NETWORK_ERROR: 'NETWORK_ERROR',
  MEDIA_ERROR: 'MEDIA_ERROR',
  UNKNOWN_ERROR: 'UNKNOWN_ERROR',
} as const;

export type HlsErrorCause = keyof typeof HlsErrorCause;

/** `fatal`: the viewer sees nothing more. The library calls some errors fatal that are not. */
export type HlsPlayerError = { cause: HlsErrorCause; fatal: boolean; details: string };

/**
 * Leaving out the second place means that the error is not fatal.
 */
type Judgement = readonly [details: string, fatal?: 'fatal'];

const NO_JUDGEMENT: Judgement = ['no details are available for this error'];

/**
 * The loose string keys let any code be looked up and possibly miss, while `satisfies` makes a key
 * that the library does not know a compile error.
 */
const judgements: Partial<Record<string, Judgement>> = {
  manifestLoadError: ['manifest loading fails because of a network error', 'fatal'],
  manifestLoadTimeOut: ['manifest loading failed because of a timeout', 'fatal'],
  manifestParsingError: ['manifest parsing failed to find proper content', 'fatal'],
  levelEmptyError: ['manifest parsing failed to find proper content', 'fatal'],
  levelLoadError: ['level loading failed because of a network error', 'fatal'],
  levelLoadTimeOut: ['loading failed because of a timeout'],
  playlistUnchangedError: ['live playlist stopped updating'],
  audioTrackLoadError: ['audio track loading failed because of a network error'],
  audioTrackLoadTimeOut: ['audio track loading failed because of a timeout'],
  fragLoadError: ['fragment loading failed because of a network error'],
  fragLoadTimeOut: ['fragment loading failed because of a timeout'],
  keyLoadError: ['decrypt key loading failed because of a network error'],
  keyLoadTimeOut: ['decrypt key loading failed because of a timeout', 'fatal'],
  manifestIncompatibleCodecsError: [
    'manifest only contains quality level with codecs incompatible with media source engine',
    'fatal',
  ],
  fragDecryptError: ['fragment decryption failed', 'fatal'],
  fragParsingError: ['fragment parsing failed', 'fatal'],
  bufferAddCodecError: ['media source failed to add new source buffer'],
  bufferIncompatibleCodecsError: ['no media source(s) could be created based on track codec(s)', 'fatal'],
  bufferAppendError: ['exception, while calling buffer append'],
  bufferAppendNoProgress: ['buffer append completed without increasing coverage'],
  bufferAppendingError: ['exception during buffer appending'],
  mediaSourceRequiresReset: ['media source closed and needs reset'],
  bufferStalledError: ['playback is stuck because buffer is running out of data'],
  bufferFullError: ['no data can be appended anymore in media buffer because it is full'],
  remuxAllocError: ['memory allocation failed during remuxing'],
  levelSwitchError: ['level switching failed'],
  internalException: ['internal exception occurred', 'fatal'],
} satisfies Partial<Record<`${ErrorDetails}`, Judgement>>;

/**
 * A type without an entry, such as the library's `muxError`, ends as `UNKNOWN_ERROR`.
 */
const causes: Partial<Record<string, HlsErrorCause>> = {
  networkError: HlsErrorCause.NETWORK_ERROR,
  mediaError: HlsErrorCause.MEDIA_ERROR,
};

/** `type` and `details` are the library's. */
export function toHlsPlayerError({ type, details }: { type: string; details: string }): HlsPlayerError {
  // For `networkError` with `levelLoadTimeOut` the cause is `NETWORK_ERROR` and `fatal` is false,
  // as that entry has no second place. An unknown detail is not fatal either.
  const [text, fatal] = judgements[details] ?? NO_JUDGEMENT;
  return { cause: causes[type] ?? HlsErrorCause.UNKNOWN_ERROR, fatal: fatal === 'fatal', details: text };
}
