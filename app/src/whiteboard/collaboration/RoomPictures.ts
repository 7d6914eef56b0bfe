import { BackoffRequester } from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond, noop } from '@pelora/utils';
import type { EditorHandle, ImageElement, SceneElement, Translate } from '@pelora/whiteboard-editor/scene';

import { FILE_UPLOAD_THROTTLE_MS, IMAGE_LOAD_THROTTLE_MS } from '../constants';
import { getShownImages, markErroredImageElements, setImageStatus } from '../elements';
import { whiteboardLogger } from '../logger';
import { schedule } from '../schedule';
import { encodeFilesForUpload, FILE_MAX_SIZE_TEXT } from '../storage/encodeFilesForUpload';
import { type LoadedFiles, RoomFileManager } from '../storage/RoomFileManager';
import { selectStorageBackend, type StorageAccess } from '../storage/WhiteboardRoomStorage';

/** A picture that is "pending" for longer may have been stored by somebody who left before saying so. */
const UPLOAD_GRACE_MS = 10_000;

type Inputs = { editor: EditorHandle; roomKey: string; getAccess: () => StorageAccess; text: Translate };

/** Pictures travel one after the other: together they would all be too late on a slow line. */
function createLine() {
  let last: Promise<unknown> = Promise.resolve();
  return <Result>(travel: () => Promise<Result>): Promise<Result> => {
    const arrival = last.then(travel);
    last = arrival.catch(noop);
    return arrival;
  };
}

/** Stores the pictures that this user adds, and fetches those of the others. */
export class RoomPictures {
  readonly #fileManager: RoomFileManager;
  /** For what the server has refused. Whatever is drawn meanwhile tries it again, too. */
  readonly #nextTry = new BackoffRequester(10 * msPerSecond, 5 * msPerMinute);
  /** For what couldn't be fetched. */
  readonly #nextLook = new BackoffRequester(10 * msPerSecond, 5 * msPerMinute);
  readonly #missing = new Set<string>();
  #uploads: Promise<unknown> = Promise.resolve();
  #isStopped = false;

  constructor(private readonly inputs: Inputs) {
    const { roomKey, getAccess } = inputs;
    const storage = selectStorageBackend();
    const [upload, download] = [createLine(), createLine()];
    this.#fileManager = new RoomFileManager({
      getFiles: (ids) =>
        download(() => storage.loadFilesFromStorageBackend(roomKey, this.#isStopped ? [] : ids, getAccess())),
      saveFiles: ({ addedFiles }) =>
        upload(async () => {
          const { encodedFiles, tooBigFiles } = await encodeFilesForUpload(addedFiles, roomKey);
          return { ...(await storage.saveFilesToStorageBackend(encodedFiles, getAccess())), tooBigFiles };
        }),
    });
  }

  readonly queueFileUpload = schedule('throttle', FILE_UPLOAD_THROTTLE_MS, () => {
    this.#uploads = Promise.all([this.#uploads, this.#upload().catch(whiteboardLogger)]).then(noop);
  });

  readonly loadImageFiles = schedule('throttle', IMAGE_LOAD_THROTTLE_MS, () => {
    this.fetchRoomImageFiles(this.inputs.editor.getSceneElements()).catch(whiteboardLogger);
  });

  /** Shows each picture as soon as it is there. */
  fetchRoomImageFiles(elements: readonly SceneElement[], { forceFetchFiles = false } = {}): Promise<void> {
    const isStored = ({ status, updated }: ImageElement) =>
      forceFetchFiles ? status !== 'pending' || Date.now() - updated > UPLOAD_GRACE_MS : status === 'saved';
    return this.#fetch(getShownImages(elements).filter(isStored));
  }

  async finishUploads(): Promise<void> {
    this.queueFileUpload.flush();
    await this.#uploads;
    // What has been refused by now gets a last chance.
    this.queueFileUpload();
    this.queueFileUpload.flush();
    await this.#uploads;
  }

  stop(): void {
    this.#isStopped = true;
    this.#nextTry.cancelRequest();
    this.#nextLook.cancelRequest();
    this.queueFileUpload.cancel();
    this.loadImageFiles.cancel();
    this.#fileManager.reset();
  }

  async #fetch(images: readonly ImageElement[]): Promise<void> {
    const ids = new Set(images.map(({ fileId }) => fileId));
    const due = [...ids].filter((id) => !this.#fileManager.isFileHandled(id));
    await Promise.all(due.map((id) => this.#download(id)));
    if (this.#isStopped) return;
    if (due.some((id) => this.#missing.has(id))) this.#nextLook.request(this.#lookAgain);
    else if (this.#missing.size === 0) this.#nextLook.reset();
  }

  async #download(id: string) {
    const { editor } = this.inputs;
    const result = await this.#fileManager.getFiles([id]);
    if (this.#isStopped) return;
    showLoadedFiles(editor, result);
    if (result.erroredFiles.has(id)) {
      this.#missing.add(id);
      return;
    }
    this.#missing.delete(id);
    // Whoever has looked in vain has called it lost, and the others then don't look at all.
    setImageStatus(editor, 'saved', ({ fileId }) => fileId === id);
  }

  readonly #lookAgain = () => {
    const images = getShownImages(this.inputs.editor.getSceneElements());
    this.#fetch(images.filter(({ fileId }) => this.#missing.has(fileId))).catch(whiteboardLogger);
  };

  async #upload() {
    const { editor, text } = this.inputs;
    const showError = (errorMessage: string) => editor.updateScene({ appState: { errorMessage } });
    try {
      const scene = { elements: editor.getSceneElementsIncludingDeleted(), files: editor.getFiles() };
      const { savedFiles, erroredFiles, tooBigFiles } = await this.#fileManager.saveFiles(scene);
      if (savedFiles.size > 0) this.#nextTry.reset();
      // Somebody may have looked for one in vain meanwhile, and called it lost.
      setImageStatus(editor, 'saved', ({ fileId }) => savedFiles.has(fileId));
      if (erroredFiles.size > 0 && !this.#isStopped) this.#nextTry.request(this.queueFileUpload);
      if (tooBigFiles?.size) {
        showError(text('errors.fileTooBig', { maxSize: FILE_MAX_SIZE_TEXT }));
        markErroredImageElements({ editor, erroredFiles: tooBigFiles });
      }
    } catch (error) {
      showError(error instanceof Error ? error.message : String(error));
    }
    setImageStatus(editor, 'saved', this.#fileManager.shouldUpdateImageElementStatus);
  }
}

export function showLoadedFiles(editor: EditorHandle, { loadedFiles, erroredFiles }: LoadedFiles): void {
  if (loadedFiles.length > 0) editor.addFiles(loadedFiles);
  markErroredImageElements({ editor, erroredFiles });
}
