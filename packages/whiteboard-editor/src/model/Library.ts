/*
 * Loading, keeping and removing line up in one queue, so that no task reads the storage between
 * another's read and save. An edit works on the raw stored items and shows the readable ones once
 * saving has succeeded. Items that can't be read are therefore not shown, yet stay in the storage.
 */
import { observable, runInAction } from 'mobx';

import type { LegacyLibraryStorage, LibraryStorage } from '../port';
import { createId, type DrawableElement, type SceneFiles } from '../scene/elements';
import { isRecord } from '../scene/forms';
import { getStoredItems, type LibraryItem, restoreLibraryItems } from '../scene/library';
import { pickUsedFiles } from '../scene/serialize';

type Edit = (items: readonly unknown[]) => readonly unknown[];

const getId = (item: unknown) => (isRecord(item) ? item.id : undefined);

/** Selections kept for later. Each edit starts from what is stored, so that it undoes nothing of another window. */
export class Library {
  readonly #items = observable.box<readonly LibraryItem[]>([], { deep: false });
  #lastTask: Promise<void> = Promise.resolve();

  constructor(
    private readonly storage: LibraryStorage | undefined,
    private readonly onFailure: (error: unknown) => void,
  ) {}

  get items(): readonly LibraryItem[] {
    return this.#items.get();
  }

  /** Takes over what `legacy` holds, and clears it once that is stored. */
  load(legacy?: LegacyLibraryStorage): Promise<void> {
    return this.#enqueue(async () => {
      // Without a storage there is nowhere to take the older items over to, so they are neither
      // loaded nor cleared.
      const older = this.storage ? getStoredItems(await legacy?.load()) : [];
      if (older.length === 0) {
        this.#show(await this.#read());
        return;
      }
      // A stored item wins over an older one with the same id, so repeating the takeover adds
      // nothing twice.
      await this.#edit((items) => [
        ...items,
        ...older.filter((old) => !items.some((item) => getId(item) === getId(old))),
      ]);
      legacy?.clear();
    });
  }

  keep(elements: readonly DrawableElement[], files: SceneFiles): Promise<void> {
    const item: LibraryItem = { id: createId(), elements, files: pickUsedFiles(elements, files) };
    return this.#enqueue(() => this.#edit((items) => [item, ...items]));
  }

  remove(id: string): Promise<void> {
    return this.#enqueue(() => this.#edit((items) => items.filter((item) => getId(item) !== id)));
  }

  async #read() {
    // Without a storage the shown items are themselves the source, and last as long as this
    // object.
    return this.storage ? getStoredItems(await this.storage.load()) : this.items;
  }

  async #edit(edit: Edit) {
    const libraryItems = edit(await this.#read());
    await this.storage?.save({ libraryItems });
    this.#show(libraryItems);
  }

  #show(items: readonly unknown[]) {
    runInAction(() => this.#items.set(restoreLibraryItems(items)));
  }

  #enqueue(task: () => Promise<void>) {
    // Catching inside the chain keeps it going: a rejected promise here would make every later
    // task be skipped.
    this.#lastTask = this.#lastTask.then(task).catch(this.onFailure);
    return this.#lastTask;
  }
}
