/*
 * Packs a room's elements into one byte record and unpacks them again. Both directions share the
 * same offsets, so changing them makes records that are already stored unreadable.
 */
import {
  type Bytes,
  decryptData,
  encryptData,
  IV_LENGTH,
  restoreElements,
  type SceneElement,
} from '@pelora/whiteboard-editor/scene';

import { toText } from './requests';

const IV_START = 4;
const CIPHERTEXT_START = IV_START + IV_LENGTH;

/** A room's scene on the server: its version in four bytes, big-endian, the IV, and the encrypted elements. */
export const WhiteboardRoomRecord = {
  async encode(roomKey: string, version: number, elements: readonly SceneElement[]): Promise<Bytes> {
    const { ciphertext, iv } = await encryptData(roomKey, JSON.stringify(elements));
    const record = new Uint8Array(CIPHERTEXT_START + ciphertext.length);
    // DataView writes big-endian by default: version 258 becomes the bytes 0, 0, 1, 2. It stands
    // outside the encrypted part.
    new DataView(record.buffer).setUint32(0, version);
    record.set(iv, IV_START);
    record.set(ciphertext, CIPHERTEXT_START);
    return record;
  },

  // The version is skipped; the IV must be the one that encode stored with this ciphertext.
  async decode(roomKey: string, record: Bytes): Promise<SceneElement[]> {
    const iv = record.subarray(IV_START, CIPHERTEXT_START);
    const elements: unknown = JSON.parse(toText(await decryptData(roomKey, record.subarray(CIPHERTEXT_START), iv)));
    if (!Array.isArray(elements)) throw new Error('The stored scene is no list of elements');
    return restoreElements(elements);
  },
};
