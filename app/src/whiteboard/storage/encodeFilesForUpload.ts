/*
 * Turns a scene's files into encrypted upload bodies, one after another, and sets aside by id
 * those that are over the limit.
 */
import { encodeData, type SceneFile } from '@pelora/whiteboard-editor/scene';

import { FILE_MAX_BYTES } from '../constants';
import type { EncodedFile } from './WhiteboardRoomStorage';

export const FILE_MAX_SIZE_TEXT = `${Math.trunc(FILE_MAX_BYTES / 1024 / 1024)}MB`;

/** Files over the limit are left out and named, so that they hold up no others. */
export async function encodeFilesForUpload(
  files: readonly SceneFile[],
  key: string,
): Promise<{ encodedFiles: EncodedFile[]; tooBigFiles: Set<string> }> {
  const encodedFiles: EncodedFile[] = [];
  const tooBigFiles = new Set<string>();
  for (const { id, mimeType, dataURL } of files) {
    // The limit applies to the data URL as UTF-8 bytes, before encoding; in base64, 3 bytes of a
    // picture count as 4. Exactly `FILE_MAX_BYTES` still passes.
    const bytes = new TextEncoder().encode(dataURL);
    const now = Date.now();
    if (bytes.length > FILE_MAX_BYTES) tooBigFiles.add(id);
    else
      encodedFiles.push({
        id,
        buffer: await encodeData(key, bytes, { id, mimeType, created: now, lastRetrieved: now }),
      });
  }
  return { encodedFiles, tooBigFiles };
}
