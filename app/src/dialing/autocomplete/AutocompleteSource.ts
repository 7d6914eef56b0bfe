import { createCancelableDelay } from '@pelora/async';
import Fuse, { type FuseSortFunctionArg } from 'fuse.js';

export type AutocompleteMatch<Entry> = { result: Entry; propertyName: string; propertyValue: string };
export type SourceResult<Entry> = {
  filteredContacts: readonly Entry[];
  bestMatchStartingWithQuery?: AutocompleteMatch<Entry>;
};

type Row<Entry> = { entry: Entry; texts: (string | undefined)[] };

const AUTOCOMPLETE_SCORE_EPSILON = 1e-6;
const SLICE_SIZE = 250;
/** How long a search may keep the page from drawing and hearing keys, in ms. */
const TIME_SHARE = 8;

const toText = (value: unknown) => (typeof value === 'string' ? value : undefined);

function getBestMatchLength({ matches = [] }: FuseSortFunctionArg): number {
  const lowest = Math.min(...matches.map(({ score }) => score));
  return matches.find(({ score }) => score === lowest)?.value.length ?? Number.MAX_SAFE_INTEGER;
}

/** Among equally good matches the shorter text is closer to what was typed. */
function compareAutocompleteResults(a: FuseSortFunctionArg, b: FuseSortFunctionArg): number {
  if (Math.abs(a.score - b.score) > AUTOCOMPLETE_SCORE_EPSILON) return a.score - b.score;
  return getBestMatchLength(a) - getBestMatchLength(b);
}

/**
 * The fuzzy search of one list, as it was when this was made. A long list is searched in slices: an entry's score
 * doesn't depend on the others, so the best of all are among the best of each slice.
 */
export class AutocompleteSource<Entry> {
  readonly #propertyNames: readonly string[];
  readonly #rows: Row<Entry>[];
  readonly #slices = new Map<number, Fuse<Row<Entry>>>();

  constructor(entries: readonly Entry[], propertyNames: readonly (keyof Entry & string)[]) {
    this.#propertyNames = propertyNames;
    this.#rows = entries.map((entry) => ({ entry, texts: propertyNames.map((name) => toText(entry[name])) }));
  }

  /** For a short list `onFound` is called before this returns. After `signal` has aborted it isn't called. */
  async search(
    { filter, limit, signal }: { filter: string; limit: number; signal: AbortSignal },
    onFound: (result: SourceResult<Entry>) => void,
  ): Promise<void> {
    const findBest = (index: Fuse<Row<Entry>>) => index.search(filter, { limit }).map(({ item }) => item);
    const candidates: Row<Entry>[] = [];
    let since = performance.now();
    for (let start = 0; start < this.#rows.length; start += SLICE_SIZE) {
      if (start > 0 && performance.now() - since > TIME_SHARE) {
        await createCancelableDelay(0);
        if (signal.aborted) return;
        since = performance.now();
      }
      candidates.push(...findBest(this.#getSlice(start)));
    }
    const best = findBest(this.#index(candidates));
    onFound({
      filteredContacts: best.map(({ entry }) => entry),
      bestMatchStartingWithQuery: best[0] && this.#matchPrefix(best[0], filter),
    });
  }

  #getSlice(start: number) {
    const slice = this.#slices.get(start) ?? this.#index(this.#rows.slice(start, start + SLICE_SIZE));
    this.#slices.set(start, slice);
    return slice;
  }

  #index(rows: readonly Row<Entry>[]) {
    const keys = this.#propertyNames.map((name, position) => ({
      name,
      getFn: ({ texts }: Row<Entry>) => texts[position],
    }));
    return new Fuse(rows, { keys, shouldSort: true, includeMatches: true, sortFn: compareAutocompleteResults });
  }

  #matchPrefix({ entry, texts }: Row<Entry>, filter: string): AutocompleteMatch<Entry> | undefined {
    for (const [position, propertyName] of this.#propertyNames.entries()) {
      const text = texts[position];
      if (text?.startsWith(filter)) return { result: entry, propertyName, propertyValue: text };
    }
    return undefined;
  }
}
