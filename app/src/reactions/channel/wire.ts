import { isValidObject, isValidString } from '@pelora/utils';

import type { ServiceChannelAccessKeys, ServiceChannelAuth } from './ServiceChannelAuth';

/** The server's event that brings a message, and the notification that sends one. */
export const ROOM_EVENT = 'msg_in';
export const ROOM_NOTIFICATION = 'msg_out';

export const toChannelUrl = ({ serverUrl }: ServiceChannelAuth) => `wss://${serverUrl}/mservice/ws`;

export const toLoginParams = ({ room, uid, token, serverUrl }: ServiceChannelAuth) => ({
  room,
  uid,
  token,
  host: serverUrl,
});

/** Nothing for a refusal. An answer without both keys counts as one. */
export function readAccessKeys(answer: unknown): ServiceChannelAccessKeys | undefined {
  if (!isValidObject(answer)) return undefined;
  const { code, sid, wb_key } = answer;
  if (typeof code === 'number' && code >= 400) return undefined;
  return isValidString(sid) && isValidString(wb_key) ? { sessionId: sid, whiteBoardKey: wb_key } : undefined;
}
