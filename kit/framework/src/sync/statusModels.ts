/*
 * Builds the status models by pairing each machine with a table of names, then adds views that
 * combine several statuses. A setter just sends an event and the machine decides, so a call that
 * doesn't fit the current status changes nothing and doesn't throw. The status is volatile: a
 * model created from a snapshot starts at NOT_SYNCED, whereas the search and paging fields of the
 * pagination model are part of its snapshot. Views come in successive blocks because a later block
 * reads what an earlier one added to `self`.
 */
import { types } from 'mobx-state-tree';

import { resolveSetter } from '../tree/setters';
import { createStatusModel } from './createStatusModel';
import { autoSyncMachine, formSyncMachine, paginationSyncMachine, repeatedSyncMachine, syncMachine } from './machines';

/**
 * Not used for the repeated model, whose machine has no SYNC_RETRY.
 */
const loadingPredicates = {
  isNotSynced: 'NOT_SYNCED',
  isSyncInProgress: 'SYNC_IN_PROGRESS',
  isSynced: 'SYNCED',
  isSyncRetry: 'SYNC_RETRY',
  isSyncError: 'SYNC_ERROR',
} as const;
/**
 * NOT_VALID is left to the form, the one machine that has this status.
 */
const savingPredicates = {
  isNotSaved: 'NOT_SAVED',
  isSaveInProgress: 'SAVE_IN_PROGRESS',
  isSaveError: 'SAVE_ERROR',
} as const;
/**
 * The setter that starts a load is missing on purpose of sharing: a form sends EVENT_INIT for it,
 * the other users of this table EVENT_START_SYNC.
 */
const loadingSetters = { setSynced: 'EVENT_SYNC_SUCCESS', setSyncRetry: 'EVENT_SYNC_RETRY' } as const;
/**
 * `cancelChanges` moves the status back to SYNCED and nothing more; restoring the edited values is
 * up to the caller.
 */
const savingSetters = {
  setNotSaved: 'EVENT_CHANGE',
  setSaveInProgress: 'EVENT_SAVE',
  setSaved: 'EVENT_SAVE_SUCCESS',
  cancelChanges: 'EVENT_CANCEL',
} as const;

/** The state of data that is loaded once. */
export const SyncStatusModel = createStatusModel(syncMachine, {
  predicates: loadingPredicates,
  setters: { ...loadingSetters, setSyncInProgress: 'EVENT_START_SYNC', setNotSynced: 'EVENT_RESET' },
  errorSetters: { setSyncError: 'EVENT_SYNC_ERROR' },
}).views((self) => ({
  // A retry still counts as loading. FillSyncSubscriber asks this when data arrives, so data that
  // comes after a retry makes the model synced as well.
  get isLoading() {
    return self.isSyncInProgress || self.isSyncRetry;
  },
  // Means that the load has ended, not that there is data: a failed load is ready too.
  get isReady() {
    return self.isSyncError || self.isSynced;
  },
}));

/** The state of data that is loaded again and again. */
export const RepeatedSyncStatusModel = createStatusModel(repeatedSyncMachine, {
  predicates: {
    isNotSynced: 'NOT_SYNCED',
    isSyncInProgress: 'SYNC_IN_PROGRESS',
    isSynced: 'SYNCED',
    isSyncError: 'SYNC_ERROR',
    isSyncRepeated: 'SYNC_REPEATED',
  },
  setters: {
    setNotSynced: 'EVENT_NOT_SYNCED',
    setSyncInProgress: 'EVENT_SYNC_IN_PROGRESS',
    setSynced: 'EVENT_SYNCED',
    setSyncRepeated: 'EVENT_SYNC_REPEATED',
  },
  errorSetters: { setSyncError: 'EVENT_SYNC_ERROR' },
}).views((self) => ({
  // Turns false again when a synced model starts its next load, and stays false through
  // SYNC_REPEATED until that load succeeds or fails.
  get isReady() {
    return self.isSyncError || self.isSynced;
  },
}));

/** The state of a list that is loaded page by page and can be searched. */
export const PaginationSyncStatusModel = types
  .compose(
    types.model({
      isNextPageAvailable: false,
      searchQuery: '',
      /** The search whose results the list holds. */
      appliedSearch: '',
    }),
    createStatusModel(paginationSyncMachine, {
      predicates: {
        ...loadingPredicates,
        isLoadingMore: 'LOAD_MORE_IN_PROGRESS',
        isLoadMoreError: 'LOAD_MORE_ERROR',
      },
      setters: {
        ...loadingSetters,
        setSyncInProgress: 'EVENT_START_SYNC',
        setNotSynced: 'EVENT_RESET',
        setLoadMoreInProgress: 'EVENT_LOAD_MORE',
        setLoadedMore: 'EVENT_LOAD_MORE_SUCCESS',
      },
      errorSetters: { setSyncError: 'EVENT_SYNC_ERROR', setLoadMoreError: 'EVENT_LOAD_MORE_ERROR' },
    }),
  )
  .views((self) => ({
    get isInitialLoading() {
      return self.isSyncInProgress || self.isSyncRetry;
    },
    // LOAD_MORE_ERROR is included so that a failed page can be asked for again. While a page is
    // loading this is false, which keeps a second request from being offered.
    get isLoadMoreAvailable() {
      return (self.isSynced || self.isLoadMoreError) && self.isNextPageAvailable;
    },
    // A typed ' an ' gives 'an', while `searchQuery` keeps the spaces for the input field to show.
    get trimmedSearchQuery() {
      return self.searchQuery.trim();
    },
    get isAppliedSearch() {
      return self.appliedSearch !== '';
    },
  }))
  .views((self) => ({
    // Also true while a further page loads, when the list already has content; a view that
    // replaces the whole list by a loader needs `isInitialLoading` instead.
    get isLoading() {
      return self.isInitialLoading || self.isLoadingMore;
    },
    get isNotAppliedSearch() {
      return !self.isAppliedSearch;
    },
  }))
  .actions((self) => ({
    setIsNextPageAvailable: resolveSetter(self)('isNextPageAvailable'),
    setSearchQuery: resolveSetter(self)('searchQuery'),
    setAppliedSearch: resolveSetter(self)('appliedSearch'),
    /** The search stays. */
    resetState() {
      // Accepted in every status, since the reset stands at the root of the machine; it also
      // clears the error.
      self.setNotSynced();
      // Otherwise the old answer would count again as soon as the next load reaches SYNCED, unless
      // a fill has set a new one before.
      self.isNextPageAvailable = false;
    },
  }));

/** The state of a form. */
export const FormSyncStatusModel = createStatusModel(formSyncMachine, {
  predicates: { ...loadingPredicates, ...savingPredicates, isNotValid: 'NOT_VALID' },
  setters: {
    ...loadingSetters,
    ...savingSetters,
    setSyncInProgress: 'EVENT_INIT',
    setNotValid: 'EVENT_VALIDATION_ERROR',
  },
  errorSetters: { setSyncError: 'EVENT_SYNC_ERROR', setSaveError: 'EVENT_SAVE_ERROR' },
})
  .views((self) => ({
    /** The load has ended, well or badly. */
    get isSyncReady() {
      return self.isSynced || self.isSyncError;
    },
    get isLoading() {
      return self.isSyncInProgress || self.isSyncRetry;
    },
    // These are the two statuses from which the machine takes EVENT_SAVE. A form that is NOT_VALID
    // must be changed first, which leads it back to NOT_SAVED.
    get isSaveAllowed() {
      return self.isNotSaved || self.isSaveError;
    },
  }))
  .views((self) => ({
    // Not the opposite of `isSyncReady`: in NOT_SAVED, for one, both are false.
    get isNotReady() {
      return self.isNotSynced || self.isLoading;
    },
    // Matches the three statuses in which the form machine takes EVENT_CANCEL: NOT_SAVED,
    // SAVE_ERROR and NOT_VALID.
    get isCancelAllowed() {
      return self.isSaveAllowed || self.isNotValid;
    },
    canSave() {
      return self.isSaveAllowed;
    },
  }))
  .views((self) => ({
    canReset() {
      return self.isCancelAllowed;
    },
  }));

/** The state of settings that save themselves. */
export const AutoSyncStatusModel = createStatusModel(autoSyncMachine, {
  predicates: { ...loadingPredicates, ...savingPredicates },
  setters: { ...loadingSetters, ...savingSetters, setSyncInProgress: 'EVENT_START_SYNC' },
  errorSetters: { setSyncError: 'EVENT_SYNC_ERROR', setSaveError: 'EVENT_SAVE_ERROR' },
})
  .views((self) => ({
    /** The settings can be changed. Unlike in a form, a failed load doesn't count. */
    get isSyncReady() {
      // SYNCED and SAVE_ERROR are the two statuses that take EVENT_CHANGE; with a change unsaved
      // or a save under way this is false.
      return self.isSynced || self.isSaveError;
    },
    get isLoading() {
      return self.isSyncInProgress || self.isSyncRetry;
    },
    get isSaveAllowed() {
      return self.isNotSaved || self.isSaveError;
    },
  }))
  .views((self) => ({
    // After a failed load this is false and so is `isSyncReady`, so neither can stand in for a
    // check of `isSyncError`.
    get isNotReady() {
      return self.isNotSynced || self.isLoading;
    },
    canSave() {
      return self.isSaveAllowed;
    },
  }));
