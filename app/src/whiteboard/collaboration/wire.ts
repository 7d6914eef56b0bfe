/*
 * Names the socket events and scene message types, and brings incoming data of unknown shape into
 * a known one.
 */
import { isValidObject } from '@pelora/utils';
import { type BinaryData, decryptData } from '@pelora/whiteboard-editor/scene';

import { toText } from '../storage/requests';

export const WhiteboardSocketEvents = {
  SERVER: 'server-broadcast',
  SERVER_VOLATILE: 'server-volatile-broadcast',
  USER_FOLLOW_CHANGE: 'user-follow',
  USER_FOLLOW_ROOM_CHANGE: 'user-follow-room-change',
} as const;

export const WhiteboardSceneMessageType = {
  INVALID_RESPONSE: 'INVALID_RESPONSE',
  INIT: 'SCENE_INIT',
  UPDATE: 'SCENE_UPDATE',
  MOUSE_LOCATION: 'MOUSE_LOCATION',
  IDLE_STATUS: 'IDLE_STATUS',
  USER_VISIBLE_SCENE_BOUNDS: 'USER_VISIBLE_SCENE_BOUNDS',
} as const;

export type Payload = Record<string, unknown>;
/**
 * `type` is passed on unchecked, so a reader has to compare it before relying on the payload.
 */
export type SceneMessage = { type: unknown; payload: Payload };

/** Rejects what wasn't written with this key, or is no message. */
export async function decryptPayload(roomKey: string, ciphertext: BinaryData, iv: BinaryData): Promise<SceneMessage> {
  const message: unknown = JSON.parse(toText(await decryptData(roomKey, ciphertext, iv)));
  if (!isValidObject(message)) throw new Error('Not a message');
  // A payload that is no valid object becomes `{}`, so reading a field of it gives undefined
  // instead of throwing.
  return { type: message.type, payload: isValidObject(message.payload) ? message.payload : {} };
}

/**
 * Anything but an array gives an empty list, and entries that aren't strings are dropped: `['a',
 * 7, null]` becomes `['a']`.
 */
export const toSocketIds = (list: unknown): string[] =>
  Array.isArray(list) ? list.filter((id) => typeof id === 'string') : [];
