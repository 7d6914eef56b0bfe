/*
 * Saves the editor's scene on this computer, loads the pictures it shows, and takes over what
 * another window has stored. Leaving the window writes the pending save, and coming back compares
 * version stamps to see whether anything newer is there.
 */
import type { EditorHandle, SceneElement, SceneListener } from '@pelora/whiteboard-editor/scene';

import { showLoadedFiles } from '../collaboration/RoomPictures';
import { REFRESH_DEBOUNCE_MS } from '../constants';
import { getShownImages, markErroredImageElements, setImageStatus } from '../elements';
import { WhiteboardFileStore } from '../local/databases';
import { readLocalScene, WhiteboardStorageKeys } from '../local/localEntries';
import { WhiteboardLocalData } from '../local/WhiteboardLocalData';
import { whiteboardLogger } from '../logger';
import { schedule } from '../schedule';

const { VERSION_DATA_STATE, VERSION_FILES } = WhiteboardStorageKeys;

export const getFileIds = (elements: readonly SceneElement[]): string[] =>
  getShownImages(elements).map(({ fileId }) => fileId);

/** Keeps an editor and this computer's copy of its scene in step, also when another window writes that copy. */
export class LocalBoard {
  readonly data = new WhiteboardLocalData();

  constructor(private readonly editor: EditorHandle) {
    this.data.stamps.acknowledge(VERSION_DATA_STATE);
  }

  readonly save: SceneListener<void> = (...scene) =>
    this.data.save(...scene, ({ erroredFiles }) => {
      // Saved images are marked before failed ones, so an image that is both ends as 'error'.
      setImageStatus(this.editor, 'saved', this.data.fileStorage.shouldUpdateImageElementStatus);
      markErroredImageElements({ editor: this.editor, erroredFiles });
    });

  async loadPictures(elements: readonly SceneElement[]): Promise<void> {
    const currentFileIds = getFileIds(elements);
    const present = this.editor.getFiles();
    const missing = currentFileIds.filter((id) => !Object.hasOwn(present, id));
    showLoadedFiles(this.editor, await this.data.fileStorage.getFiles(missing));
    // Gets all the shown ids and not just `missing`, as pictures the editor already has are in use
    // too.
    await WhiteboardFileStore.clearObsoleteFiles({ currentFileIds });
  }

  listen(isCollaborating: () => boolean, signal: AbortSignal): void {
    // Focus and visibility can return together, and the debounce makes one refresh of both. The
    // conditions are checked when it runs, so a page hidden or joined to a room in the meantime is
    // left alone.
    const refresh = schedule('debounce', REFRESH_DEBOUNCE_MS, () => {
      if (!document.hidden && !isCollaborating()) this.#refresh().catch(whiteboardLogger);
    });
    const flush = () => void this.data.flushSave();
    // The signal removes the listeners but doesn't stop a refresh that is already waiting.
    signal.addEventListener('abort', refresh.cancel);
    window.addEventListener('focus', () => refresh(), { signal });
    window.addEventListener('blur', flush, { signal });
    document.addEventListener('visibilitychange', () => (document.hidden ? flush() : refresh()), { signal });
  }

  async #refresh() {
    const { editor } = this;
    const { stamps } = this.data;
    // Leaves without acknowledging anything, so the next refresh still finds the newer state.
    if (editor.getAppState().isLoading) return;
    if (stamps.hasNewerBrowserState(VERSION_DATA_STATE)) {
      stamps.acknowledge(VERSION_DATA_STATE);
      const { elements, appState } = readLocalScene();
      editor.updateScene({ elements, appState });
      await editor.reloadLibrary();
    }
    // Comes after the scene, because the pictures to load are those of the elements just taken
    // over.
    if (stamps.hasNewerBrowserState(VERSION_FILES)) {
      stamps.acknowledge(VERSION_FILES);
      await this.loadPictures(editor.getSceneElements());
    }
  }
}
