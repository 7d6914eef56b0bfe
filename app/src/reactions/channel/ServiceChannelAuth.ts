export type ServiceChannelAuth = {
  /** The authorisation user of the call's connection. */
  uid: string;
  /** Host and port, without a scheme. */
  serverUrl: string;
  token: string;
  room: string;
};

/** To the room's whiteboard: its bearer token, and the key with which the drawing is encrypted. */
export type ServiceChannelAccessKeys = { sessionId: string; whiteBoardKey: string };

/** It holds the token: log it through `createChannelLogger` only. */
export const toChannelId = ({ serverUrl, uid, token, room }: ServiceChannelAuth) =>
  [serverUrl, uid, token, room].join('-');
