import type { ChatFeedItem } from '../contracts';

/** The rows from `start` up to `end` are drawn; empty space of so many pixels stands for those above and below. */
export type DrawnRange = { start: number; end: number; above: number; below: number };

/** From the top of a one-line message to the next. No row is lower, so a range that is reckoned with it fills the view. */
const LEAST_HEIGHT = 72;

export const idOf = (item: ChatFeedItem) => (item.type === 'poll' ? item.messageId : item.id);

/** Knows the height of each row that was ever drawn, and from that where all rows stand. */
export class RowLayout {
  readonly #heights = new Map<string, number>();

  /** The rows between two heights of the whole list. */
  findRange(items: readonly ChatFeedItem[], top: number, bottom: number): DrawnRange {
    const range = { start: 0, end: 0, above: 0, below: 0 };
    let position = 0;
    for (const item of items) {
      const height = this.#heightOf(item);
      if (position + height <= top) {
        range.start += 1;
        range.above += height;
      }
      if (position < bottom) range.end += 1;
      else range.below += height;
      position += height;
    }
    return range;
  }

  findLastRange(items: readonly ChatFeedItem[], height: number): DrawnRange {
    const total = items.reduce((sum, item) => sum + this.#heightOf(item), 0);
    return this.findRange(items, total - height, Infinity);
  }

  /** The rows are the elements that follow `before`, and one more element follows them. */
  measure(drawn: readonly ChatFeedItem[], before: Element): void {
    let row = before.nextElementSibling;
    for (const item of drawn) {
      const next = row?.nextElementSibling;
      if (!row || !next) return;
      const height = next.getBoundingClientRect().top - row.getBoundingClientRect().top;
      // A panel that is folded away has no heights.
      if (height > 0) this.#heights.set(idOf(item), height);
      row = next;
    }
  }

  #heightOf(item: ChatFeedItem): number {
    return this.#heights.get(idOf(item)) ?? LEAST_HEIGHT;
  }
}
