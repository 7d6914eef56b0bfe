import type { JsonAnswer } from '@pelora/fetch-json';

import { toServerBaseUrl } from '../transport/address';
import { promised, type ServerCall } from '../transport/operation';
import { getHeaders } from '../transport/requestConfig';

export type Stream = {
  description: string;
  /** Address of a picture. */
  preview?: string | null;
  number: string;
  /** How many watch it. Some servers only say whether anybody does. */
  online: number | boolean;
  /** The address is empty where the answer lacks it. */
  hls: { src: string };
  /** In ms since the epoch. */
  time: number;
  duration: number;
};

/** `preview` is an object URL, which its user must revoke, or the empty text. */
export type StreamWithPreview = Omit<Stream, 'preview'> & { preview: string };

/** A server leaves out fields of a webcast that has hardly begun. */
type StreamRecord = Pick<Stream, 'number' | 'online' | 'preview' | 'time'> & {
  [Name in 'description' | 'hls' | 'duration']?: Stream[Name] | null;
};

const requestStreams = promised('GET', '/api/v1/streams', {
  read: ({ json }: JsonAnswer<{ data: { streams: StreamRecord[] } }>): Stream[] =>
    json.data.streams.map(({ hls, description, duration, time, ...stream }) => ({
      ...stream,
      hls: { src: hls?.src ?? '' },
      description: description ?? '',
      duration: duration ?? 0,
      time: time * 1000,
    })),
});

/** All webcasts wait for the last of their pictures. */
const PREVIEW_TIMEOUT_MS = 10_000;

type PreviewCall = Partial<ServerCall> & { previewUrl?: string | null };

/** The address comes from a stream's record and may be anywhere: only the server itself gets the token. */
async function requestPreview({ previewUrl, serverUrl, token }: PreviewCall): Promise<string> {
  if (!previewUrl) return '';
  const isOwn = serverUrl !== undefined && isOnServer(previewUrl, serverUrl);
  const response = await fetch(previewUrl, {
    headers: getHeaders(isOwn ? { token } : {}),
    referrerPolicy: 'no-referrer',
    credentials: 'same-origin',
    signal: AbortSignal.timeout(PREVIEW_TIMEOUT_MS),
  });
  return response.ok ? URL.createObjectURL(await response.blob()) : '';
}

function isOnServer(address: string, serverUrl: string): boolean {
  const server = toServerBaseUrl(serverUrl);
  if (!URL.canParse(address) || !URL.canParse(server)) return false;
  const { protocol, hostname } = new URL(address);
  return protocol === 'https:' && hostname === new URL(server).hostname;
}

export const streamOperations = {
  requestStreams,
  requestPreview,
  async requestStreamsWithPreview({ serverUrl, token }: ServerCall): Promise<StreamWithPreview[]> {
    const streams = await requestStreams({ serverUrl, token });
    return Promise.all(
      streams.map(async ({ description, preview, number, online, hls, time, duration }) => ({
        description,
        number,
        online,
        hls,
        time,
        duration,
        // One picture that can't be reached doesn't cost the whole list.
        preview: await requestPreview({ previewUrl: preview, serverUrl, token }).catch(() => ''),
      })),
    );
  },
};
