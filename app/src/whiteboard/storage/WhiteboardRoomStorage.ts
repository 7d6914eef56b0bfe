import {
  type Bytes,
  decodeData,
  getSceneVersion,
  type SceneElement,
  type SceneFile,
} from '@pelora/whiteboard-editor/scene';

import { getNews, getSyncableElements, mergeNews } from '../elements';
import { whiteboardLogger } from '../logger';
import { type Access, readAnswer, request, toPathValue, toText } from './requests';
import type { LoadedFiles, SavedFiles } from './RoomFileManager';
import { WhiteboardRoomRecord } from './WhiteboardRoomRecord';

export type StorageAccess = Access & { HTTP_STORAGE_BACKEND_URL: string };
/** What is known to be stored is remembered for the `socket`, and forgotten with it. */
export type StoredRoom = { roomId: string; roomKey: string; socket: object };
export type EncodedFile = { id: string; buffer: Bytes };

/** What the server had when it was last read, and what it should have after the save that followed. */
type StoredScene = { read: readonly SceneElement[]; saved: readonly SceneElement[] };

const locate = (access: StorageAccess, shelf: 'rooms' | 'files', id: string) =>
  `${access.HTTP_STORAGE_BACKEND_URL}/${shelf}/${toPathValue(id)}`;

/** The server's store of scenes and pictures. Nothing reaches it unencrypted. */
export class WhiteboardRoomStorage {
  readonly #storedScenes = new WeakMap<object, StoredScene>();

  /** Only what was read back counts: another person's save may have overwritten what was sent. */
  isSaved(room: StoredRoom | undefined, elements: readonly SceneElement[]): boolean {
    if (!room) return true;
    const stored = this.#storedScenes.get(room.socket);
    return stored !== undefined && getNews(stored.read, elements).length === 0;
  }

  /** What the server has never had, as far as this board knows. */
  getUnsaved(room: StoredRoom | undefined, elements: readonly SceneElement[]): SceneElement[] {
    return room ? getNews(this.#storedScenes.get(room.socket)?.saved ?? [], elements) : [];
  }

  /** Nothing when the room has never been saved. */
  async loadFromStorageBackend(room: StoredRoom, access: StorageAccess): Promise<SceneElement[] | undefined> {
    const elements = await this.#read(room, access);
    if (elements) this.#storedScenes.set(room.socket, { read: elements, saved: elements });
    return elements;
  }

  /**
   * Gives the merged scene, or the empty list when the room was created. Rejects when the server refuses, and when the
   * stored scene can't be read, which then stays as it is.
   */
  async saveToStorageBackend(
    room: StoredRoom | undefined,
    elements: readonly SceneElement[],
    access: StorageAccess,
  ): Promise<readonly SceneElement[]> {
    if (!room) return [];
    const stored = await this.loadFromStorageBackend(room, access);
    const merged = mergeNews(stored ?? [], elements);
    if (merged === stored) return stored;
    const record = await WhiteboardRoomRecord.encode(room.roomKey, getSceneVersion(elements), merged);
    await readAnswer(await request('PUT', locate(access, 'rooms', room.roomId), access, record));
    this.#storedScenes.set(room.socket, { read: stored ?? [], saved: merged });
    return stored ? merged : [];
  }

  /** One after the other: on a slow line none of several at once would be through in time. */
  async saveFilesToStorageBackend(files: readonly EncodedFile[], access: StorageAccess): Promise<SavedFiles> {
    const savedFiles = new Set<string>();
    const erroredFiles = new Set<string>();
    for (const { id, buffer } of files) {
      try {
        await readAnswer(await request('PUT', locate(access, 'files', id), access, buffer));
        savedFiles.add(id);
      } catch (error) {
        whiteboardLogger('A picture was not saved', error);
        erroredFiles.add(id);
      }
    }
    return { savedFiles, erroredFiles };
  }

  /** One after the other, too. */
  async loadFilesFromStorageBackend(key: string, ids: readonly string[], access: StorageAccess): Promise<LoadedFiles> {
    const loadedFiles: SceneFile[] = [];
    const erroredFiles = new Set<string>();
    for (const id of new Set(ids)) {
      try {
        const body = await readAnswer(await request('GET', locate(access, 'files', id), access));
        const { data, metadata } = await decodeData(key, body);
        loadedFiles.push({
          id,
          dataURL: toText(data),
          mimeType: typeof metadata.mimeType === 'string' ? metadata.mimeType : 'application/octet-stream',
          created: typeof metadata.created === 'number' ? metadata.created : Date.now(),
        });
      } catch (error) {
        whiteboardLogger('A picture was not loaded', error);
        erroredFiles.add(id);
      }
    }
    return { loadedFiles, erroredFiles };
  }

  async #read({ roomId, roomKey }: StoredRoom, access: StorageAccess): Promise<SceneElement[] | undefined> {
    const response = await request('GET', locate(access, 'rooms', roomId), access);
    if (response.status === 404) return undefined;
    return getSyncableElements(await WhiteboardRoomRecord.decode(roomKey, await readAnswer(response)));
  }
}

const WhiteboardHttpBackend = new WhiteboardRoomStorage();

export const selectStorageBackend = (): WhiteboardRoomStorage => WhiteboardHttpBackend;
