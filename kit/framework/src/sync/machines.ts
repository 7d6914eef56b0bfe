/*
 * Describes five XState machines as plain transition tables: which event leads from which status
 * to which, and what happens to `error`, the one field of the context. Nothing moves by itself
 * here; a caller passes a snapshot and an event and gets the next snapshot. Loading and saving
 * steps are fragments spread into several machines, so a change in a fragment reaches each of
 * them. Moves into SYNC_ERROR, SAVE_ERROR and LOAD_MORE_ERROR store the error, while few moves
 * clear it, so an old error can outlive a later success.
 */
import { assign, setup } from 'xstate';

/**
 * Keys and values are the same words. The machines spell them again as state keys, so a status
 * renamed here must be renamed there too, or predicates compare against a status that is never
 * reached.
 */
export const SYNC_STATUS = {
  NOT_SYNCED: 'NOT_SYNCED',
  SYNC_IN_PROGRESS: 'SYNC_IN_PROGRESS',
  SYNCED: 'SYNCED',
  SYNC_RETRY: 'SYNC_RETRY',
  SYNC_ERROR: 'SYNC_ERROR',
  SYNC_REPEATED: 'SYNC_REPEATED',
  NOT_SAVED: 'NOT_SAVED',
  NOT_VALID: 'NOT_VALID',
  SAVE_IN_PROGRESS: 'SAVE_IN_PROGRESS',
  SAVE_ERROR: 'SAVE_ERROR',
  LOAD_MORE_IN_PROGRESS: 'LOAD_MORE_IN_PROGRESS',
  LOAD_MORE_ERROR: 'LOAD_MORE_ERROR',
} as const;
export type SyncStatus = keyof typeof SYNC_STATUS;

/**
 * The event type is any string, so the compiler lets a misspelled event through; it then matches
 * no transition.
 */
const { createMachine } = setup({
  types: { context: {} as { error: unknown }, events: {} as { type: string; error?: unknown } },
  actions: {
    storeError: assign({ error: ({ event }) => event.error }),
    clearError: assign({ error: undefined }),
  },
});

const context = { error: undefined };
/**
 * Stands at the root of a machine, so it works from whichever status is current. The leading dot
 * makes the target a child of the root; XState refuses the bare name there.
 */
const reset = { EVENT_RESET: { target: '.NOT_SYNCED', actions: 'clearError' } } as const;

/**
 * A second EVENT_SYNC_RETRY finds no transition and leaves SYNC_RETRY as it is. Targets are
 * sibling states, so a machine that spreads this must bring its own SYNCED and SYNC_ERROR.
 */
const loadingStates = {
  SYNC_IN_PROGRESS: {
    on: {
      EVENT_SYNC_SUCCESS: 'SYNCED',
      EVENT_SYNC_RETRY: 'SYNC_RETRY',
      EVENT_SYNC_ERROR: { target: 'SYNC_ERROR', actions: 'storeError' },
    },
  },
  SYNC_RETRY: {
    on: {
      EVENT_SYNC_SUCCESS: 'SYNCED',
      EVENT_SYNC_ERROR: { target: 'SYNC_ERROR', actions: 'storeError' },
    },
  },
} as const;

/**
 * Brings SYNCED along but expects NOT_SAVED from the machine that spreads it. A failed save that
 * later succeeds ends in SYNCED with its error still in the context.
 */
const savingStates = {
  SYNCED: { on: { EVENT_CHANGE: 'NOT_SAVED' } },
  SAVE_IN_PROGRESS: {
    on: {
      EVENT_SAVE_SUCCESS: 'SYNCED',
      EVENT_SAVE_ERROR: { target: 'SAVE_ERROR', actions: 'storeError' },
    },
  },
  SAVE_ERROR: {
    on: { EVENT_CHANGE: 'NOT_SAVED', EVENT_SAVE: 'SAVE_IN_PROGRESS', EVENT_CANCEL: 'SYNCED' },
  },
} as const;

/** Data that is loaded once; only a reset leads out of SYNCED and SYNC_ERROR. */
export const syncMachine = createMachine({
  id: 'sync',
  context,
  initial: 'NOT_SYNCED',
  on: reset,
  states: {
    NOT_SYNCED: { on: { EVENT_START_SYNC: 'SYNC_IN_PROGRESS' } },
    ...loadingStates,
    SYNCED: {},
    SYNC_ERROR: {},
  },
});

/** Data that is loaded again and again. */
export const repeatedSyncMachine = createMachine({
  id: 'sync',
  context,
  initial: 'NOT_SYNCED',
  states: {
    NOT_SYNCED: { on: { EVENT_SYNC_IN_PROGRESS: 'SYNC_IN_PROGRESS' } },
    SYNC_IN_PROGRESS: {
      on: {
        EVENT_NOT_SYNCED: 'NOT_SYNCED',
        EVENT_SYNCED: 'SYNCED',
        EVENT_SYNC_REPEATED: 'SYNC_REPEATED',
        EVENT_SYNC_ERROR: { target: 'SYNC_ERROR', actions: 'storeError' },
      },
    },
    SYNCED: { on: { EVENT_SYNC_IN_PROGRESS: 'SYNC_IN_PROGRESS' } },
    SYNC_ERROR: { on: { EVENT_SYNC_IN_PROGRESS: { target: 'SYNC_IN_PROGRESS', actions: 'clearError' } } },
    SYNC_REPEATED: {
      on: {
        EVENT_SYNCED: 'SYNCED',
        EVENT_SYNC_ERROR: { target: 'SYNC_ERROR', actions: 'storeError' },
      },
    },
  },
});

/** A list that is loaded page by page. The error of a failed page stays until a reset. */
export const paginationSyncMachine = createMachine({
  id: 'sync-with-pagination',
  context,
  initial: 'NOT_SYNCED',
  on: reset,
  states: {
    NOT_SYNCED: { on: { EVENT_START_SYNC: 'SYNC_IN_PROGRESS' } },
    ...loadingStates,
    SYNC_ERROR: {},
    SYNCED: { on: { EVENT_LOAD_MORE: 'LOAD_MORE_IN_PROGRESS' } },
    LOAD_MORE_IN_PROGRESS: {
      on: {
        EVENT_LOAD_MORE_SUCCESS: 'SYNCED',
        EVENT_LOAD_MORE_ERROR: { target: 'LOAD_MORE_ERROR', actions: 'storeError' },
      },
    },
    LOAD_MORE_ERROR: { on: { EVENT_LOAD_MORE: 'LOAD_MORE_IN_PROGRESS' } },
  },
});

/** A form: loaded, edited, validated and saved. */
export const formSyncMachine = createMachine({
  id: 'sync-form',
  context,
  initial: 'NOT_SYNCED',
  states: {
    NOT_SYNCED: { on: { EVENT_INIT: 'SYNC_IN_PROGRESS' } },
    ...loadingStates,
    SYNC_ERROR: {},
    ...savingStates,
    NOT_SAVED: {
      on: { EVENT_SAVE: 'SAVE_IN_PROGRESS', EVENT_CANCEL: 'SYNCED', EVENT_VALIDATION_ERROR: 'NOT_VALID' },
    },
    NOT_VALID: { on: { EVENT_CHANGE: 'NOT_SAVED', EVENT_CANCEL: 'SYNCED' } },
  },
});

/** Settings that save themselves. A failed load ends the machine for good. */
export const autoSyncMachine = createMachine({
  id: 'sync-auto',
  context,
  initial: 'NOT_SYNCED',
  states: {
    NOT_SYNCED: { on: { EVENT_START_SYNC: 'SYNC_IN_PROGRESS' } },
    ...loadingStates,
    SYNC_ERROR: { type: 'final' },
    ...savingStates,
    NOT_SAVED: { on: { EVENT_SAVE: 'SAVE_IN_PROGRESS', EVENT_CANCEL: 'SYNCED' } },
  },
});
