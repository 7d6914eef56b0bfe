import { compareStructural, observable, runInAction } from 'mobx';

import type { Changes, SceneElement } from '../scene/elements';

type Difference = { before: Changes; after: Changes };
/** By element id. */
type Step = Map<string, Difference>;
type FindElement = (id: string) => SceneElement | undefined;

const LONGEST = 200;

const pick = (element: SceneElement, names: string[]): Changes =>
  Object.fromEntries(names.map((name) => [name, element[name] ?? null]));

/** This user's steps, as the fields that each one changed. */
export class History {
  readonly #done = observable.array<Step>([], { deep: false });
  readonly #undone = observable.array<Step>([], { deep: false });
  #open: Step = new Map();

  get canUndo(): boolean {
    return this.#done.length > 0;
  }

  get canRedo(): boolean {
    return this.#undone.length > 0;
  }

  noteCreation(id: string): void {
    this.#open.set(id, { before: { isDeleted: true }, after: { isDeleted: false } });
  }

  noteChange(element: SceneElement, changes: Changes): void {
    const { before, after } = this.#open.get(element.id) ?? { before: {}, after: {} };
    // The step that makes an element is taken back by deleting it, whatever form it has by then.
    const noted = before.isDeleted === true ? { isDeleted: changes.isDeleted ?? element.isDeleted } : changes;
    this.#open.set(element.id, {
      before: { ...pick(element, Object.keys(noted)), ...before },
      after: { ...after, ...noted },
    });
  }

  /** Makes one step of all that was noted since the last. */
  closeStep(): void {
    const step = new Map([...this.#open].filter(([, { before, after }]) => !compareStructural(before, after)));
    this.#open = new Map();
    if (step.size === 0) return;
    runInAction(() => {
      if (this.#done.push(step) > LONGEST) this.#done.shift();
      this.#undone.clear();
    });
  }

  /** The changes that take the last step back, by element id. */
  undo(find: FindElement): Map<string, Changes> {
    return runInAction(() => reverseLast(this.#done, this.#undone, find));
  }

  redo(find: FindElement): Map<string, Changes> {
    return runInAction(() => reverseLast(this.#undone, this.#done, find));
  }
}

/** Passes over what somebody else has changed or deleted since, and over steps of which nothing else is left. */
function reverseLast(from: Step[], to: Step[], find: FindElement): Map<string, Changes> {
  for (let step = from.pop(); step; step = from.pop()) {
    const intact = [...step].filter(([id, { after }]) => {
      const element = find(id);
      const expected = { isDeleted: false, ...after };
      return element && compareStructural(pick(element, Object.keys(expected)), expected);
    });
    if (intact.length === 0) continue;
    to.push(new Map(intact.map(([id, { before, after }]) => [id, { before: after, after: before }])));
    return new Map(intact.map(([id, { before }]) => [id, before]));
  }
  return new Map();
}
