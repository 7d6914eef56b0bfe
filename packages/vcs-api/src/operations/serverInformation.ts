/*
 * Asks the server about itself: its address, kind, version and media settings, and the data for
 * connecting to a conference. The address answer is read with care: without an IP it is refused,
 * while unusable ICE servers or an unusable resolution are replaced or left out. One variant of
 * that request also logs the clock offset, from the `date` header and the moment of reading.
 */
import { has403Error, type JsonAnswer } from '@pelora/fetch-json';
import { createDebugLogger } from '@pelora/features';

import { createForbiddenError } from '../errors';
import { type GeneratedResponse, requireSuccessData } from '../transport/customInstance';
import { abortable, generated, promised, replaceRun, type ServerCall } from '../transport/operation';
import { mapRequest } from '../transport/requests';

export type IceServer = { urls: string | string[]; username?: string; credential?: string };

export type ServerAddress = {
  /** Of the SIP server. */
  ip: string;
  iceServers: IceServer[];
  /** Of this client, as the server sees it. */
  remoteAddress: string;
  /**
   * Undefined unless the server's text reads as two positive numbers.
   */
  maxAvailableResolution?: { width: number; height: number };
  /** The server speaks unified SDP. */
  unified: boolean;
  isUnifiedAuth: boolean;
  /** `date` as the server wrote it; `receivedAt` by this computer's clock, in ms. */
  serverTime?: { date: string; receivedAt: number };
};

export type MediaDictionaries = { bandwidthList: number[]; fpsList: number[]; sizeList: Record<string, string> };

const logServerTime = createDebugLogger('serverTime');

/**
 * A constant of its own because both the plain operation and the logging one run it.
 */
const requestServerIp = generated('GET', '/api/v1/address', {
  headers: () => ({}),
  hasReferrer: true,
  timeout: 40_000,
  read: readServerAddress,
});

export const serverInformationOperations = {
  requestServerIp,
  /** Leaves in the log how far the clocks of server and client are apart. */
  requestServerIpWithTimeLog: (call: ServerCall) =>
    mapRequest(requestServerIp(call), (address) => {
      // Only a side effect; the address goes on unchanged.
      logClockReference(call.serverUrl, address.serverTime);
      return address;
    }),
  requestConnectType: promised('GET', '/info', {
    headers: () => ({}),
    hasReferrer: true,
    // The word may stand anywhere and in any case: "Video-Endpoint" gives 'TERMINAL', and whatever
    // lacks it gives 'SERVER'.
    read: ({ json }: JsonAnswer<{ distribution: string }>) =>
      json.distribution.toLowerCase().includes('endpoint') ? 'TERMINAL' : 'SERVER',
  }),
  requestApiVersion: abortable('GET', '/api/v2/version', {
    headers: () => ({}),
    read: ({ json }: JsonAnswer<string>) => json,
  }),
};

type BaseInfoCall = { baseString: string; conference: string; pin?: string };

const requestScreencast = promised('POST', '/api/v1/screencast', {
  headers: ({ baseString }: BaseInfoCall) => ({ 'X-Pelora-Screencast': baseString }),
  hasReferrer: true,
  form: ({ conference, pin }: BaseInfoCall) => {
    const form = new FormData();
    form.append('conference', conference);
    // Compared with undefined, so an empty pin is still sent.
    if (pin !== undefined) form.append('pin', pin);
    return form;
  },
  read: ({ json }: JsonAnswer<{ data?: unknown }>) => {
    // The loose comparison catches both null and a missing field, but lets 0, false and the empty
    // text through.
    if (json.data == null) throw new Error('Data from info is not available');
    return json.data;
  },
});

/** What a guest needs to connect to a conference. */
export const requestBaseInfo = replaceRun(
  requestScreencast,
  async (call: Parameters<typeof requestScreencast>[0]): Promise<unknown> => {
    try {
      // The `await` is needed: a promise returned without it would reject outside this `try`, and
      // the 403 would not be translated.
      return await requestScreencast(call);
    } catch (error) {
      // Only a 403 is replaced; other errors go on as they came. The parameters are built once
      // more just to learn the address for the error.
      throw has403Error(error) ? createForbiddenError(error, requestScreencast.parameters(call).url) : error;
    }
  },
);

export const mediaOperations = {
  requestSystemDictionaries: generated('GET', '/api/v2/system/dictionaries/en', {
    read: (answer: GeneratedResponse<Record<keyof MediaDictionaries, Record<string, string>>>): MediaDictionaries => {
      // The wanted values are the keys of these objects: { "15": "...", "30": "..." } gives [15,
      // 30]. Keys that are whole numbers come out in ascending order, however the server wrote
      // them. `sizeList` keeps its texts too.
      const { bandwidthList, fpsList, sizeList } = requireSuccessData(answer);
      return {
        bandwidthList: Object.keys(bandwidthList).map(Number),
        fpsList: Object.keys(fpsList).map(Number),
        sizeList,
      };
    },
  }),
};

/** For the web client: what its newest version is. `base` ends with a slash. */
export async function fetchDownloadLink(base: string): Promise<unknown> {
  const response = await fetch(`${base}latest-unified.json`);
  return response.json();
}

/**
 * The fields of unknown type are checked or converted in readServerAddress before they get into a
 * ServerAddress.
 */
type AddressAnswer = {
  ip?: string;
  remoteAddress: string;
  unified?: unknown;
  unified_auth?: unknown;
  maxAvailableResolution?: unknown;
  iceServers?: unknown;
};

function readServerAddress(answer: GeneratedResponse<AddressAnswer>): ServerAddress {
  // Taken before anything else, since time spent reading the answer would count as a difference
  // between the clocks.
  const receivedAt = Date.now();
  const date = answer.headers.get('date');
  const data = requireSuccessData(answer);
  const { ip, remoteAddress, unified, unified_auth: isUnifiedAuth, maxAvailableResolution, iceServers } = data;
  // An empty text is refused as well; the STUN address used as a fallback is also built from `ip`.
  if (!ip) throw new Error('IP is empty');
  return {
    ip,
    iceServers: isIceServerList(iceServers) ? iceServers : [{ urls: [`stun:${ip}:3478`] }],
    remoteAddress,
    maxAvailableResolution: readResolution(maxAvailableResolution),
    unified: Boolean(unified),
    isUnifiedAuth: Boolean(isUnifiedAuth),
    ...(date ? { serverTime: { date, receivedAt } } : {}),
  };
}

/** None where it makes no sense: the largest picture is no reason to keep anybody from signing in. */
function readResolution(text: unknown): ServerAddress['maxAvailableResolution'] {
  // "1920x1080" gives 1920 and 1080. A missing value turns into the text "undefined" and so into
  // NaN, which fails the test below.
  const [width, height] = String(text).split('x').map(Number);
  return width && height && width > 0 && height > 0 ? { width, height } : undefined;
}

/**
 * One bad entry discards the whole list in favour of the fallback, while an empty list passes and
 * is kept.
 */
function isIceServerList(list: unknown): list is IceServer[] {
  // Every entry is looked at, so that each bad address is reported.
  return Array.isArray(list) && list.map(isIceServer).every(Boolean);
}

function isIceServer(entry: unknown): entry is IceServer {
  if (typeof entry !== 'object' || entry === null || Array.isArray(entry) || !('urls' in entry)) return false;
  // A single address is treated as a list of one, as `urls` may be either.
  const urls: unknown[] = Array.isArray(entry.urls) ? entry.urls : [entry.urls];
  return urls.map((url) => typeof url === 'string' && isUrl(url)).every(Boolean);
}

function isUrl(text: string): boolean {
  const canParse = URL.canParse(text);
  if (!canParse) console.error(`Invalid URL: ${text}`);
  return canParse;
}

function logClockReference(serverUrl: string, serverTime: ServerAddress['serverTime']): void {
  // NaN makes an invalid date, so that a missing header and an unreadable one end in the same
  // branch.
  const time = new Date(serverTime?.date ?? Number.NaN);
  if (!serverTime || Number.isNaN(time.getTime())) {
    logServerTime('Server time unavailable', { serverUrl });
    return;
  }
  // The offset is positive when the server's clock is ahead: 12:00:05 there and 12:00:03.200 here
  // give 1800. It is a rough figure, since the header counts whole seconds and was written before
  // the answer travelled.
  logServerTime('Server time reference', {
    serverUrl,
    serverTime: time.toISOString(),
    clientTime: new Date(serverTime.receivedAt).toISOString(),
    timeZone: 'UTC',
    offsetMs: time.getTime() - serverTime.receivedAt,
  });
}
