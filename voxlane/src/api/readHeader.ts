/*
 * Turns the text of a received header into a typed value, or into undefined when it is missing,
 * blank or not understood. A table holds a reader per header name, and readHeader picks the reader
 * by that name, so the result type follows from the name asked for. Blank text is stopped before
 * the table, and other text reaches its reader untrimmed.
 */
import type { IncomingRequest } from '@pelora/telvon';

import { CONTENT_TYPE, HEADER } from './wire';

/** The listed form of the value; the server may write it in any letter case. */
const oneOf =
  <const Value extends string>(...values: readonly Value[]) =>
  (text: string): Value | undefined =>
    values.find((value) => value.toLowerCase() === text.toLowerCase());

const lowerCase = (text: string) => text.toLowerCase();

/**
 * Number('') would be 0, so this relies on readHeader stopping blank text first. '12a' becomes NaN
 * and 'Infinity' isn't finite, so both give undefined.
 */
function toNumber(text: string): number | undefined {
  const value = Number(text);
  return Number.isFinite(value) ? value : undefined;
}

function toFlag(text: string): boolean | undefined {
  const value = oneOf('true', '1', 'false', '0')(text);
  // Only undefined stops at the `&&`, since '0' and 'false' are non-empty strings: 'TRUE' gives
  // true, '0' gives false, 'yes' gives undefined.
  return value && (value === 'true' || value === '1');
}

const READERS = {
  [HEADER.CONTENT_TYPE]: oneOf(
    CONTENT_TYPE.ENTER_ROOM,
    CONTENT_TYPE.NOTIFY,
    CONTENT_TYPE.SHARE_STATE,
    CONTENT_TYPE.MAIN_CAM,
    CONTENT_TYPE.MIC,
    CONTENT_TYPE.USE_LICENSE,
    CONTENT_TYPE.PARTICIPANT_STATE,
  ),
  // A token is case-sensitive, so it is passed on as received, unlike the values lowered below.
  [HEADER.BEARER_TOKEN]: (text: string) => text,
  [HEADER.ENTER_ROOM]: lowerCase,
  [HEADER.PARTICIPANT_NAME]: lowerCase,
  [HEADER.INPUT_CHANNELS]: lowerCase,
  [HEADER.OUTPUT_CHANNELS]: lowerCase,
  [HEADER.TRACKS_DIRECTION]: lowerCase,
  [HEADER.AUDIO_ID]: lowerCase,
  [HEADER.MAIN_CAM_RESOLUTION]: lowerCase,
  [HEADER.MEDIA_STATE]: lowerCase,
  [HEADER.NOTIFY]: lowerCase,
  [HEADER.REQUEST_ENABLE_MEDIA_DEVICE]: lowerCase,
  [HEADER.MEDIA_TYPE]: toNumber,
  [HEADER.MAIN_CAM_STATE]: toNumber,
  [HEADER.MIC_STATE]: toNumber,
  [HEADER.AVAILABLE_INCOMING_BITRATE]: toNumber,
  [HEADER.AUDIO_TRACK_COUNT]: toNumber,
  [HEADER.VIDEO_TRACK_COUNT]: toNumber,
  [HEADER.USE_LICENSE]: oneOf('AUDIO', 'VIDEO', 'AUDIOPLUSPRESENTATION'),
  [HEADER.MAIN_CAM]: oneOf(
    'PAUSEMAINCAM',
    'RESUMEMAINCAM',
    'MAXMAINCAMRESOLUTION',
    'ADMINSTOPMAINCAM',
    'ADMINSTARTMAINCAM',
  ),
  [HEADER.MIC]: oneOf('ADMINSTOPMIC', 'ADMINSTARTMIC'),
  [HEADER.MEDIA_SYNC]: oneOf('1', '0'),
  [HEADER.PARTICIPANT_STATE]: oneOf('SPECTATOR', 'PARTICIPANT'),
  [HEADER.SPECTATOR_MODE]: oneOf('0', '1', '2'),
  [HEADER.SHARE_STATE]: oneOf('YOUCANRECEIVECONTENT', 'CONTENTEND', 'YOUMUSTSTOPSENDCONTENT'),
  [HEADER.SHARE_CODEC]: oneOf('H264', 'VP8', 'VP9', 'AV1'),
  [HEADER.IS_DIRECT_PEER_TO_PEER]: toFlag,
} as const;

type Readers = typeof READERS;

/** The value of a received header, if it is one that this client knows. */
export function readHeader<Name extends keyof Readers>(
  request: Pick<IncomingRequest, 'getHeader'>,
  name: Name,
): ReturnType<Readers[Name]> | undefined {
  const text = request.getHeader(name);
  if (!text?.trim()) return undefined;
  // The cast ties the result to `Name`, which the compiler can't work out from a call through a
  // generic key.
  return READERS[name](text) as ReturnType<Readers[Name]> | undefined;
}
