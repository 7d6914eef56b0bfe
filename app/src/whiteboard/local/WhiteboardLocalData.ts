/*
 * Writes the scene to localStorage after a pause in the calls, then hands its pictures to
 * IndexedDB. Both steps set a time stamp, by which another window can tell that its copy is older.
 * Picture saves form one chain of promises, and flushSave waits for its end.
 */
import type { AppState, SceneElement, SceneFiles } from '@pelora/whiteboard-editor/scene';

import { LOCAL_SAVE_DEBOUNCE_MS } from '../constants';
import { whiteboardLogger } from '../logger';
import { schedule } from '../schedule';
import { RoomFileManager, type SavedFiles } from '../storage/RoomFileManager';
import { WhiteboardFileStore } from './databases';
import { WhiteboardStorageKeys, writeLocalScene } from './localEntries';
import { VersionStamps } from './VersionStamps';

type Save = [
  elements: readonly SceneElement[],
  appState: AppState,
  files: SceneFiles,
  onFilesSaved: (result: SavedFiles) => void,
];

/** Keeps a board that has no room on this computer. */
export class WhiteboardLocalData {
  readonly stamps = new VersionStamps();
  readonly fileStorage = new RoomFileManager({
    getFiles: (ids) => WhiteboardFileStore.getFiles(ids),
    saveFiles: (added) => {
      this.stamps.update(WhiteboardStorageKeys.VERSION_FILES);
      return WhiteboardFileStore.saveFiles(added);
    },
  });
  readonly #locks = new Set<string>();
  #savingFiles: Promise<unknown> = Promise.resolve();

  readonly #save = schedule(
    'debounce',
    LOCAL_SAVE_DEBOUNCE_MS,
    (...[elements, appState, files, onFilesSaved]: Save) => {
      writeLocalScene(elements, appState);
      this.stamps.update(WhiteboardStorageKeys.VERSION_DATA_STATE);
      // Starts when the previous picture save is over, so the file manager already knows what that
      // one stored. The catch at the end keeps a failure from blocking the saves that follow.
      this.#savingFiles = this.#savingFiles
        .then(() => this.fileStorage.saveFiles({ elements, files }))
        .then(onFilesSaved)
        .catch(whiteboardLogger);
    },
  );

  /**
   * The pause is checked when a save is asked for; one that is already waiting still runs.
   */
  save(...scene: Save): void {
    if (!this.isSavePaused()) this.#save(...scene);
  }

  async flushSave(): Promise<void> {
    // Comes before the await because flushing runs the waiting save, which puts a new promise into
    // #savingFiles.
    this.#save.flush();
    await this.#savingFiles;
  }

  pauseSave(lockName: string): void {
    this.#locks.add(lockName);
  }

  isSavePaused(): boolean {
    return document.hidden || this.#locks.size > 0;
  }
}
