/*
 * Runs saving, sharing and loading against a practice server, so that encryption, requests and
 * decoding are tested together. Each test calls `enter`, which starts a server of its own and
 * gives the access, the room key and a shortcut for sharing. The tests cover merging by version,
 * ids that try to leave their path, pictures under two keys, refusals and the two older link
 * formats.
 */
import { startWhiteboardServer } from '@pelora/practice-server/whiteboard';
import {
  createTranslator,
  encryptData,
  getDefaultAppState,
  restoreScene,
  type SceneElement,
} from '@pelora/whiteboard-editor/scene';
import { createRectangle } from '@pelora/whiteboard-editor/testing';
import { expect, onTestFinished, test, vi } from 'vitest';

import { getWhiteboardEndpoints } from '../panel/endpoints';
import { encodeFilesForUpload } from './encodeFilesForUpload';
import { request } from './requests';
import { exportSceneToLink, importSceneFromLink, loadSceneFromLink } from './shareLinks';
import { selectStorageBackend } from './WhiteboardRoomStorage';

const storage = selectStorageBackend();
const text = createTranslator();
const PHOTO = { id: 'photo', mimeType: 'image/png', dataURL: 'data:image/png;base64,AAAA', created: 1 };
const IMAGE = createRectangle('image', { type: 'image', fileId: 'photo', status: 'saved' });

async function enter() {
  const server = await startWhiteboardServer();
  const { token, roomKey } = await server.enter('anna', '3001');
  // One object serves as options for storage, export and import alike. The old fragment in
  // `pageAddress` shows whether the link replaces it.
  const options = {
    ...getWhiteboardEndpoints(server.host),
    token,
    text,
    pageAddress: 'https://page/#old',
    onError: vi.fn(),
  };
  const share = (elements: SceneElement[]) =>
    exportSceneToLink({ elements, appState: getDefaultAppState(), files: { photo: PHOTO } }, options);
  return { server, options, roomKey, share };
}

test('a save merges with the stored scene, however many changes that has seen', async () => {
  const { options, roomKey } = await enter();
  // Each call gets a new socket object, so that nothing tied to the last one carries over.
  const room = () => ({ roomId: '3001', roomKey, socket: {} });
  const save = (id: string, version: number) =>
    storage.saveToStorageBackend(room(), [createRectangle(id, { version })], options);
  expect(await save('a', 2)).toEqual([]);
  // Version 3 replaces 1, and the 2 that comes after it must not bring the element back to an
  // older state.
  for (const version of [1, 3, 2]) await save('b', version);
  const merged = [
    { id: 'a', version: 2 },
    { id: 'b', version: 3 },
  ];
  expect(await save('b', 2)).toMatchObject(merged);
  expect(await storage.loadFromStorageBackend(room(), options)).toMatchObject(merged);
});

test('a file id cannot lead a request elsewhere', async () => {
  const { options, roomKey } = await enter();
  // The spy only watches: the real `fetch` still runs.
  const fetched = vi.spyOn(globalThis, 'fetch');
  onTestFinished(() => fetched.mockRestore());
  const { erroredFiles } = await storage.loadFilesFromStorageBackend(roomKey, ['..', '.', '../rooms/3001'], options);
  // All three ids count as failed, but only the last gets as far as a request. Its slashes become
  // `%2F`, so it stays a single path segment below `files`.
  expect(erroredFiles.size).toBe(3);
  expect(fetched.mock.calls.map(([url]) => url)).toEqual([
    `${options.HTTP_STORAGE_BACKEND_URL}/files/..%2Frooms%2F3001`,
  ]);
});

test("a share link has pictures of its own, and leaves the room's readable", async () => {
  const { options, roomKey, share } = await enter();
  await storage.saveFilesToStorageBackend((await encodeFilesForUpload([PHOTO], roomKey)).encodedFiles, options);
  // The pattern starts right after the page's slash, so it also proves that `#old` is gone.
  const [, id = '', key = ''] = /^https:\/\/page\/#json=(.+),(.+)$/.exec((await share([IMAGE])).url ?? '') ?? [];
  const { elements } = await loadSceneFromLink({ id, key }, restoreScene(null), options);
  // The copy has to open with the link's key and the original with the room's. Had the export
  // stored its copy as `photo`, the second round would fail.
  for (const [fileKey, fileId] of [
    [key, String(elements[0]?.fileId)],
    [roomKey, 'photo'],
  ] as const)
    expect((await storage.loadFilesFromStorageBackend(fileKey, [fileId], options)).loadedFiles).toMatchObject([
      { dataURL: PHOTO.dataURL },
    ]);

  expect(await importSceneFromLink({ id, key: 'wrong' }, options)).toEqual({});
  // The lists must be equally long, so this also shows that the good link above raised no error.
  expect(options.onError.mock.calls).toMatchObject([[{ message: text('alerts.importBackendFailed') }]]);
});

test('no link is given for a scene that is too big, or whose picture was refused', async () => {
  const { server, share } = await enter();
  // 80 pieces of 60,000 bytes give 4.8 million bytes, or 6.4 million characters in base64. They
  // are random because compression would shrink a repeated text, and in pieces because
  // `getRandomValues` refuses more than 65,536 bytes at once.
  const noise = Array.from({ length: 80 }, () =>
    Buffer.from(crypto.getRandomValues(new Uint8Array(60_000))).toString('base64'),
  );
  expect(await share([createRectangle('huge', { noise })])).toEqual({
    errorMessage: text('alerts.couldNotCreateShareableLinkTooBig'),
  });
  // Only the files are refused: the scene itself is still accepted, and yet no link may come out.
  await server.command('fail', { path: '/mservice/whiteboard/storage/api/v2/files/:file', status: 500 });
  expect(await share([IMAGE])).toEqual({ errorMessage: text('alerts.couldNotCreateShareableLink') });
});

test.each(['in front', 'of zeros'])('an older link with its IV %s opens', async (place) => {
  const { options } = await enter();
  // A new typed array is filled with zeros, so handing it back untouched makes the IV one of
  // zeros. `Once` leaves later draws random.
  if (place === 'of zeros') vi.spyOn(crypto, 'getRandomValues').mockImplementationOnce((bytes) => bytes);
  const { ciphertext, iv } = await encryptData('key', JSON.stringify({ elements: [IMAGE] })).finally(() =>
    vi.restoreAllMocks(),
  );
  const body = place === 'of zeros' ? ciphertext : Uint8Array.of(...iv, ...ciphertext);
  const { id } = (await (await request('POST', options.BACKEND_V2_POST, options, body)).json()) as { id: string };
  // `toEqual` overlooks keys that are undefined, so the missing `appState` needs no mention.
  expect(await importSceneFromLink({ id, key: 'key' }, options)).toEqual({ elements: [IMAGE] });
});
