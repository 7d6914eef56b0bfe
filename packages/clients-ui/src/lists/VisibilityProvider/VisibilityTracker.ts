import { TimeoutRequester } from '@pelora/timeout-requester';

/** Keys of rows that came into view or left it. A key stands once for each of its rows. */
export type VisibilityChange = { visible: string[]; hidden: string[] };

export type VisibilityTrackerOptions = {
  onChangeVisibility: (change: VisibilityChange) => void;
  /** For how many ms nothing may move before changes are reported. */
  delay?: number;
};

type Row = { key: string; isVisible: boolean; wasVisible: boolean };

/** Watches which elements can be seen, and reports the changes in batches. */
export class VisibilityTracker {
  readonly #onChangeVisibility: VisibilityTrackerOptions['onChangeVisibility'];
  readonly #delay: number;
  readonly #timer = new TimeoutRequester();
  readonly #rows = new Map<Element, Row>();
  /** Rows that are gone but not yet reported as hidden. */
  #removedRows: Row[] = [];
  #isDestroyed = false;

  readonly #observer = new IntersectionObserver((entries) => {
    for (const { target, isIntersecting } of entries) {
      const row = this.#rows.get(target);
      if (row) row.isVisible = isIntersecting;
    }
    this.#publishLater();
  });

  constructor({ onChangeVisibility, delay = 200 }: VisibilityTrackerOptions) {
    this.#onChangeVisibility = onChangeVisibility;
    this.#delay = delay;
  }

  /** Returns what ends the watching. The row counts as hidden then. */
  register(element: Element, key: string): () => void {
    if (this.#isDestroyed) return () => {};
    const row = { key, isVisible: false, wasVisible: false };
    this.#rows.set(element, row);
    this.#observer.observe(element);
    return () => {
      if (this.#rows.get(element) !== row) return;
      this.#observer.unobserve(element);
      this.#remove(element, row);
      this.#publishLater();
    };
  }

  /** Reports as hidden what could still be seen. */
  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#observer.disconnect();
    this.#timer.cancelRequest();
    for (const [element, row] of this.#rows) this.#remove(element, row);
    this.#publish();
  }

  #remove(element: Element, row: Row) {
    this.#rows.delete(element);
    row.isVisible = false;
    this.#removedRows.push(row);
  }

  #publishLater() {
    this.#timer.request(() => this.#publish(), this.#delay);
  }

  #publish() {
    const changed = [...this.#rows.values(), ...this.#removedRows].filter((row) => row.isVisible !== row.wasVisible);
    this.#removedRows = [];
    if (changed.length === 0) return;
    for (const row of changed) row.wasVisible = row.isVisible;
    this.#onChangeVisibility({
      visible: changed.filter((row) => row.isVisible).map(({ key }) => key),
      hidden: changed.filter((row) => !row.isVisible).map(({ key }) => key),
    });
  }
}
