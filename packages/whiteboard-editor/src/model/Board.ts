/*
 * Holds the elements, files and state of the board as MobX observables and is the place where they
 * change. Elements are immutable records in an array sorted by layer, with an index from id to
 * place beside it. The user's own edits go through `change`, which notes them in the history
 * before applying them; undo and redo feed the history's answer into the same last step. Changes
 * to elements, files and state end in a report to the owner, which is held back while the board is
 * loading.
 */
import { compareShallow, computed, observable, runInAction } from 'mobx';

import { type AppState, getDefaultAppState } from '../scene/appState';
import {
  type Changes,
  createId,
  type DrawableElement,
  type SceneElement,
  type SceneFile,
  type SceneFiles,
  withChanges,
} from '../scene/elements';
import { isShown } from '../scene/forms';
import { getLayer, sortByLayer } from '../scene/reconcile';
import { History } from './History';

/** The scene and the editor's state. Each change is reported before the method that made it returns. */
export class Board {
  readonly history = new History();
  /** Changed through `setState` only. */
  readonly state: Readonly<AppState> = observable.object(
    { ...getDefaultAppState(), isLoading: true },
    {},
    { deep: false },
  );
  readonly #elements = observable.box<readonly SceneElement[]>([], { deep: false });
  readonly #files = observable.box<SceneFiles>({}, { deep: false });
  readonly #draftId = observable.box<string | undefined>(undefined);
  /**
   * The index of each id in `elements`. It is a plain map that MobX does not track, so it must be
   * rebuilt whenever the order or membership changes.
   */
  #places = new Map<string, number>();

  /**
   * While a draft grows, the filter yields the same records again, and the shallow comparison then
   * keeps the old array. Observers of the settled elements are spared a redraw on each pointer
   * move.
   */
  readonly #settled = computed(
    () => {
      const draftId = this.#draftId.get();
      return this.elements.filter((element): element is DrawableElement => element.id !== draftId && isShown(element));
    },
    { equals: compareShallow },
  );

  readonly #selected = computed(() => this.findAllShown(this.state.selectedElementIds), { equals: compareShallow });

  constructor(private readonly onChange: () => void) {}

  /** From the bottom to the top, deleted and unknown ones included. */
  get elements(): readonly SceneElement[] {
    return this.#elements.get();
  }

  get shown(): DrawableElement[] {
    return this.elements.filter(isShown);
  }

  /** What is shown, but for the draft: stays the same array while only the draft changes. */
  get settled(): readonly DrawableElement[] {
    return this.#settled.get();
  }

  /** The element that this user is drawing or typing. */
  get draft(): DrawableElement | undefined {
    const id = this.#draftId.get();
    return id === undefined ? undefined : this.findAllShown([id])[0];
  }

  get selected(): readonly DrawableElement[] {
    return this.#selected.get();
  }

  get files(): SceneFiles {
    return this.#files.get();
  }

  /**
   * An unknown id becomes index -1, which reads as undefined. Being an arrow function, it can be
   * handed to the history without losing `this`.
   */
  readonly find = (id: string): SceneElement | undefined => this.elements[this.#places.get(id) ?? -1];

  /**
   * Follows the order of the ids, not the layers, and leaves out ids that are unknown or not
   * shown.
   */
  findAllShown(ids: readonly string[]): DrawableElement[] {
    return ids.flatMap((id) => this.find(id) ?? []).filter(isShown);
  }

  setState(changes: Partial<AppState>): void {
    // The assignment comes before the report, so the very call that sets `isLoading` to false is
    // already reported.
    runInAction(() => Object.assign(this.state, changes));
    this.#report();
  }

  select(elements: readonly SceneElement[]): void {
    this.setState({ selectedElementIds: elements.map(({ id }) => id) });
  }

  addFiles(files: readonly SceneFile[]): void {
    // Builds a new object, because the box notices replacement only. A file with a known id takes
    // the place of the old one.
    runInAction(() => this.#files.set({ ...this.files, ...Object.fromEntries(files.map((file) => [file.id, file])) }));
    this.#report();
  }

  /** Past the history. */
  replaceElements(elements: readonly SceneElement[]): void {
    this.#stack(elements);
    this.#report();
  }

  /** Lays new elements on top, in the order given. */
  add(forms: readonly (Changes & { type: string })[], { isDraft = false } = {}): SceneElement[] {
    // Read once before adding: with a top layer of 7, two new forms get layers 8 and 9.
    const top = this.topLayer;
    const added = forms.map((form, index) => ({
      ...form,
      id: createId(),
      version: 1,
      isDeleted: false,
      updated: Date.now(),
      layer: top + 1 + index,
    }));
    for (const { id } of added) this.history.noteCreation(id);
    // One action for both, so no observer sees the new element before it is known to be the draft
    // and takes it for settled.
    runInAction(() => {
      if (isDraft) this.#draftId.set(added[0]?.id);
      this.#stack([...this.elements, ...added]);
    });
    this.#report();
    return added;
  }

  /** A change by this user, to the latest record of each element. It joins the open step of the history. */
  change<Element extends SceneElement>(
    elements: readonly Element[],
    getChanges: (element: Element, index: number) => Changes,
  ): void {
    const changesById = new Map<string, Changes>();
    for (const [index, element] of elements.entries()) {
      // The caller may hold an older record, so old values are read from the latest one.
      // `getChanges`, however, receives the record that was passed in.
      const latest = this.find(element.id);
      if (!latest || latest.isDeleted) continue;
      const changes = getChanges(element, index);
      // Skips changes without effect, so they add nothing to the history. A missing property
      // equals null here: setting `link` to null on an element without one does nothing. Arrays
      // and objects compare by identity, so a fresh copy counts as a change.
      if (Object.entries(changes).every(([name, value]) => (latest[name] ?? null) === value)) continue;
      // Has to precede `#apply`, while `latest` is still the record on the board.
      this.history.noteChange(latest, changes);
      changesById.set(element.id, changes);
    }
    this.#apply(changesById);
  }

  setDraft(id: string | undefined): void {
    // With undefined, the former draft counts as settled from then on.
    runInAction(() => this.#draftId.set(id));
  }

  undo(): void {
    // Goes straight to `#apply`, so undoing is not itself noted as a new change.
    this.#apply(this.history.undo(this.find));
  }

  redo(): void {
    this.#apply(this.history.redo(this.find));
  }

  get topLayer(): number {
    // Relies on the array being sorted by layer. An empty board gives 0, so its first element gets
    // layer 1.
    const top = this.elements.at(-1);
    return top ? getLayer(top) : 0;
  }

  get bottomLayer(): number {
    const [bottom] = this.elements;
    return bottom ? getLayer(bottom) : 0;
  }

  #apply(changesById: ReadonlyMap<string, Changes>) {
    // No changes means no new array and no report.
    if (changesById.size === 0) return;
    const elements = [...this.elements];
    let isRestacked = false;
    for (const [id, changes] of changesById) {
      const place = this.#places.get(id) ?? -1;
      const element = elements[place];
      if (element) elements[place] = withChanges(element, changes);
      // Only a changed layer can alter the order; otherwise the places stay valid and sorting is
      // skipped.
      isRestacked ||= 'layer' in changes;
    }
    if (isRestacked) this.#stack(elements);
    else runInAction(() => this.#elements.set(elements));
    this.#report();
  }

  #stack(elements: readonly SceneElement[]) {
    const sorted = sortByLayer(elements);
    // Updated before the elements, because observers may run as soon as the action ends and call
    // `find`, which would otherwise use the old places.
    this.#places = new Map(sorted.map(({ id }, place) => [id, place]));
    runInAction(() => this.#elements.set(sorted));
  }

  #report() {
    // Loading starts as true, so what is filled in at the beginning is not reported back to the
    // owner as a change.
    if (!this.state.isLoading) this.onChange();
  }
}
