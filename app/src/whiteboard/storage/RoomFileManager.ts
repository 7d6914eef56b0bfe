/*
 * Keeps one state per picture id and hands to the given transfer what needs to travel. An id is
 * marked before its transfer starts, unmarked when it ends, and marked again by the outcome. A
 * failed picture is thus left without a state, and a later save picks it up. Saving and loading
 * share the map, so a picture that came from the store isn't sent back to it.
 */
import {
  type ImageElement,
  pickUsedFiles,
  type SceneElement,
  type SceneFile,
  type SceneFiles,
} from '@pelora/whiteboard-editor/scene';

export type LoadedFiles = { loadedFiles: SceneFile[]; erroredFiles: ReadonlySet<string> };
export type SavedFiles = {
  savedFiles: ReadonlySet<string>;
  /** Tried again with the next save. */
  erroredFiles: ReadonlySet<string>;
  /** Never tried again. */
  tooBigFiles?: ReadonlySet<string>;
};

export type FileTransfer = {
  getFiles(ids: readonly string[]): Promise<LoadedFiles>;
  saveFiles(added: { addedFiles: readonly SceneFile[] }): Promise<SavedFiles>;
};

/** Knows which pictures are on their way, stored or too big, so that none travels twice. */
export class RoomFileManager {
  readonly #states = new Map<string, 'fetching' | 'saving' | 'saved' | 'tooBig'>();

  constructor(private readonly transfer: FileTransfer) {}

  /**
   * True as well for a picture that is still travelling or too big, which is why saveFiles can
   * filter by it.
   */
  isFileHandled = (id: string): boolean => this.#states.has(id);

  isFileSaved = (id: string): boolean => this.#states.get(id) === 'saved';

  shouldUpdateImageElementStatus = ({ fileId, status }: ImageElement): boolean =>
    status === 'pending' && this.isFileSaved(fileId);

  async saveFiles({ elements, files }: { elements: readonly SceneElement[]; files: SceneFiles }): Promise<SavedFiles> {
    const addedFiles = Object.values(pickUsedFiles(elements, files)).filter(({ id }) => !this.isFileHandled(id));
    if (addedFiles.length === 0) return { savedFiles: new Set(), erroredFiles: new Set() };
    // Marked before the first await, so that a save that overlaps with this one leaves these
    // pictures out.
    for (const { id } of addedFiles) this.#states.set(id, 'saving');
    // The marks go on a rejection too, which the caller still receives; otherwise the pictures
    // would count as travelling for good.
    const result = await this.transfer.saveFiles({ addedFiles }).finally(() => {
      for (const { id } of addedFiles) this.#states.delete(id);
    });
    // If a was saved, b failed and c was too big, then a and c have a state again and b has none.
    for (const id of result.savedFiles) this.#states.set(id, 'saved');
    for (const id of result.tooBigFiles ?? []) this.#states.set(id, 'tooBig');
    return result;
  }

  async getFiles(ids: readonly string[]): Promise<LoadedFiles> {
    if (ids.length === 0) return { loadedFiles: [], erroredFiles: new Set() };
    // Unlike saveFiles, this skips no id for its state: even a saved one is fetched again, and
    // loses its mark if that fails.
    for (const id of ids) this.#states.set(id, 'fetching');
    const result = await this.transfer.getFiles(ids).finally(() => {
      for (const id of ids) this.#states.delete(id);
    });
    for (const { id } of result.loadedFiles) this.#states.set(id, 'saved');
    return result;
  }

  reset(): void {
    this.#states.clear();
  }
}
