/*
 * Requests for creating browsers on the server, finding their sessions, connecting to one and
 * controlling it as an operator. Connecting and the operators' paths need a `sessionId`, which the
 * list of sessions or the lookup by user number gives. The heartbeat and the removal of a
 * particular operator need a `controlSessionId` as well. Answers are read by requireSuccessData.
 */
import { requireSuccessData } from '../transport/customInstance';
import { generated } from '../transport/operation';
import type { IceServer } from './serverInformation';

/** A browser that runs on the server and takes part in a conference. */
export type SurfoParticipant = {
  /** The page that it opens. */
  uri: string;
  title: string;
  /** These three from the server's dictionaries. */
  bandwidth?: number;
  resolution?: string;
  fps?: number;
  /** Calls it into the conference at once. */
  call: boolean;
  autoCallOnAnyConnect: boolean;
};

export type SurfoSession = { sessionId: string; initialUrl?: string };

export type SurfoConnection = {
  /**
   * The offer on its way to the server; the answer comes back under the same name.
   */
  sessionDescription: RTCSessionDescriptionInit;
  /**
   * Any selection of the three may be asked for in one connection.
   */
  parameters: { permissions: ('view' | 'control' | 'navigate')[] };
};

/**
 * Only fixes the type argument and calls nothing yet. It serves the answers whose shape isn't
 * described here, so callers have to narrow the unknown value themselves. The types named below
 * vanish at run time and check nothing either.
 */
const read = requireSuccessData<unknown>;

export const surfoOperations = {
  requestCreateSurfoParticipant: generated('POST', '/api/v2/conferences/:conference/surfo', {
    // Sent as it is, so the fields of SurfoParticipant are the names that go to the server.
    body: ({ data }: { data: SurfoParticipant }) => data,
    read,
  }),
  requestSessions: generated('GET', '/api/v2/conferences/:conference/surfo/sessions', {
    query: ({ params = {} }: { params?: Readonly<Record<string, unknown>> }) => params,
    read: requireSuccessData<{ sessions: SurfoSession[] }>,
  }),
  requestSessionByUserNumber: generated('GET', '/api/v2/conferences/:conference/surfo/:userNumber/session', {
    read: requireSuccessData<{ sessionId: string }>,
  }),
  requestIceServers: generated('GET', '/api/v2/conferences/:conference/surfo/config/ice-servers', {
    read: requireSuccessData<{ iceServers: IceServer[] }>,
  }),
  /** Sends an offer and gives the answer to it. */
  requestConnectSession: generated('POST', '/api/v2/conferences/:conference/surfo/sessions/:sessionId/connect', {
    body: ({ data }: { data: SurfoConnection }) => data,
    read: requireSuccessData<{ sessionDescription: RTCSessionDescriptionInit }>,
  }),
  requestConfig: generated('GET', '/api/v2/conferences/:conference/surfo/sessions/:sessionId/operators/config', {
    read,
  }),
  requestOperator: generated('POST', '/api/v2/conferences/:conference/surfo/sessions/:sessionId/operators', {
    // The caller decides on the fields; nothing is added or renamed.
    body: ({ data }: { data: Readonly<Record<string, unknown>> }) => data,
    read,
  }),
  requestHeartbeat: generated(
    'POST',
    '/api/v2/conferences/:conference/surfo/sessions/:sessionId/operators/:controlSessionId/heartbeat',
    { read },
  ),
  requestDisconnectCurrentOperator: generated(
    'DELETE',
    '/api/v2/conferences/:conference/surfo/sessions/:sessionId/operators/current',
    { read },
  ),
  requestDisconnectOperator: generated(
    'DELETE',
    '/api/v2/conferences/:conference/surfo/sessions/:sessionId/operators/:controlSessionId',
    { read },
  ),
};
