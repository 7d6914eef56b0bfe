/*
 * Stores a scene on the server as an encrypted snapshot, and reads one back from a link. On the
 * way out the scene is posted first, its pictures follow under new ids, and the server's id and
 * the key make up the link. On the way in the body is fetched by id, decoded in the current format
 * or an older one, and restored with the local app state. A failed request ends as a message or a
 * call of `onError`, not as a rejection.
 */
import { isValidObject, isValidString } from '@pelora/utils';
import {
  type AppState,
  type Bytes,
  decodeData,
  decryptData,
  encodeData,
  generateEncryptionKey,
  IV_LENGTH,
  type RestoredScene,
  restoreScene,
  type SceneElement,
  type SceneFiles,
  serializeScene,
  type Translate,
  withNewFileIds,
} from '@pelora/whiteboard-editor/scene';

import { whiteboardLogger } from '../logger';
import { encodeFilesForUpload } from './encodeFilesForUpload';
import { type Access, readAnswer, request, toPathValue, toText } from './requests';
import { selectStorageBackend, type StorageAccess } from './WhiteboardRoomStorage';

type Scene = { elements: readonly SceneElement[]; appState: AppState; files: SceneFiles };
type ExportOptions = StorageAccess & { BACKEND_V2_POST: string; pageAddress: string; text: Translate };
type ImportOptions = Access & { BACKEND_V2_GET: string; text: Translate; onError: (error: Error) => void };
export type SceneLink = { id: string; key: string };

/** Stores a snapshot under a key of its own. The key stands in the link's fragment, and so never reaches a server. */
export async function exportSceneToLink(
  { elements, appState, files }: Scene,
  options: ExportOptions,
): Promise<{ url: string; errorMessage?: undefined } | { url?: undefined; errorMessage: string }> {
  const { text } = options;
  const key = generateEncryptionKey();
  // Files are stored by id alone: under their old ids the copies would replace the room's.
  const copy = withNewFileIds(elements, files);
  // The pictures are not in this body, only the elements with their new file ids. Whoever opens
  // the link loads each picture by its id, with the link's key.
  const body = await encodeData(key, serializeScene(copy.elements, appState));
  try {
    // Sorted out before the first request, so that a scene with a picture over the limit leaves
    // nothing on the server.
    const { encodedFiles, tooBigFiles } = await encodeFilesForUpload(Object.values(copy.files), key);
    if (tooBigFiles.size > 0) throw new Error('A picture is too big');
    const answer: unknown = await (await request('POST', options.BACKEND_V2_POST, options, body)).json();
    // A refusal is told by the answer's body. JSON that is no object leaves both names undefined,
    // and ends below as a missing id.
    const { id, error_class: errorClass } = isValidObject(answer) ? answer : {};
    if (errorClass === 'RequestTooLargeError')
      return { errorMessage: text('alerts.couldNotCreateShareableLinkTooBig') };
    if (!isValidString(id)) throw new Error('The server gave no id');
    const { erroredFiles } = await selectStorageBackend().saveFilesToStorageBackend(encodedFiles, options);
    if (erroredFiles.size > 0) throw new Error('A picture was not stored');
    const url = new URL(options.pageAddress);
    url.hash = `json=${id},${key}`;
    return { url: url.href };
  } catch (error) {
    whiteboardLogger('No share link was created', error);
    return { errorMessage: text('alerts.couldNotCreateShareableLink') };
  }
}

const parse = (bytes: Bytes): unknown => JSON.parse(toText(bytes));

async function decodeScene(key: string, body: Bytes): Promise<unknown> {
  try {
    // Broken JSON lands in the catch just like a failed decryption, and both lead on to the older
    // formats.
    return parse((await decodeData(key, body)).data);
  } catch (error) {
    whiteboardLogger('error when decoding shareLink data using the new format:', error);
  }
  // Older links have the IV in front, and the oldest an IV of zeros.
  const withOwnIv = decryptData(key, body.subarray(IV_LENGTH), body.subarray(0, IV_LENGTH));
  // The second attempt takes the whole body as ciphertext, since nothing stands in front of it. If
  // that fails too, the rejection goes to the caller.
  return parse(await withOwnIv.catch(() => decryptData(key, body, new Uint8Array(IV_LENGTH))));
}

/** Never rejects: a failure goes to `onError`, and gives nothing. */
export async function importSceneFromLink(
  { id, key }: SceneLink,
  options: ImportOptions,
): Promise<{ elements?: unknown; appState?: unknown }> {
  try {
    // `toPathValue` may throw before anything is sent; inside the try this too ends in `onError`.
    const body = await readAnswer(await request('GET', options.BACKEND_V2_GET + toPathValue(id), options));
    const scene = await decodeScene(key, body);
    // `null` or a bare number is valid JSON too. What the fields hold stays unchecked here, hence
    // `unknown` in the result.
    if (!isValidObject(scene)) throw new Error('The link holds no scene');
    return { elements: scene.elements, appState: scene.appState };
  } catch (cause) {
    options.onError(new Error(options.text('alerts.importBackendFailed'), { cause }));
    return {};
  }
}

export const loadSceneFromLink = async (
  link: SceneLink,
  localScene: RestoredScene,
  options: ImportOptions,
): Promise<RestoredScene> => restoreScene(await importSceneFromLink(link, options), localScene.appState);
