/** Retries before a synchronisation reports its error. */
export const DEFAULT_MAX_RETRY_COUNT = 150;
export const DEFAULT_RETRY_INTERVAL_MS = 2000;

export const DEFAULT_PAGE_LIMIT = 50;
/** Items to gather before a synchronisation or a load-more is complete. */
export const DEFAULT_PAGE_MIN_SIZE = 0;
export const FIRST_PAGE_INDEX = 0;
/** Quiet time after a change of the search text. */
export const DEFAULT_SEARCH_DEBOUNCE_MS = 300;

export const DEFAULT_INITIAL_RETRY_DELAY_MS = 2000;
export const DEFAULT_MAX_RETRY_DELAY_MS = 30_000;
/** The longest time that a timer can wait. */
export const MAX_RETRY_DELAY_LIMIT_MS = 2_147_483_647;
