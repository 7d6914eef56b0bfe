/*
 * Completes a typed number or name from the call history, the contacts and the address book. Each
 * list has its own search, which starts over when the text or that list changes. The returned
 * object reads their latest results, so the three may fill in at different times. `destroy` ends
 * all three and has to be called by whoever made it.
 */
import { action, computed, observable, reaction } from 'mobx';

import type { CallHistoryItem } from '../../call-history';
import type { AddressBookContact, Contact } from '../../contacts';
import { AutocompleteSource, type SourceResult } from './AutocompleteSource';
import { completeFromContact, completeFromHistory, type Completion, NO_COMPLETION } from './completion';

export type AutocompleteInputs = {
  /** Observable, like the three lists. */
  getFilter: () => string;
  getCallHistory: () => readonly CallHistoryItem[];
  getContacts: () => readonly Contact[];
  getAddressBook: () => readonly AddressBookContact[];
  sipServerUrl: string | undefined;
};

/** Observable, and never about another text than the present one: a list that is still being searched is empty. */
export interface DialedValueAutocomplete {
  readonly filteredContacts: {
    callHistory: readonly CallHistoryItem[];
    contacts: readonly Contact[];
    addressBook: readonly AddressBookContact[];
  };
  readonly completion: Completion;
  destroy(): void;
}

/**
 * Applies to each list, so up to 15 entries can be shown together.
 */
const AUTOCOMPLETE_RESULTS_LIMIT = 5;
const AUTOCOMPLETE_CONTACT_PROPERTIES = ['number', 'name'] as const;
/**
 * The order decides which property is completed, as the first whose text starts with the typed one
 * wins. '88' meets `number` before `numberToCall`, so its hint can run on to the PIN.
 */
const AUTOCOMPLETE_HISTORY_PROPERTIES = [
  'callerId',
  'namesOrNumbersParticipantsGroupCall',
  'nameAssociatedContact',
  'number',
  'numberToCall',
  'serverUrl',
] as const;

function followSearch<Entry>(
  getFilter: () => string,
  getEntries: () => readonly Entry[],
  propertyNames: readonly (keyof Entry & string)[],
) {
  const nothing: SourceResult<Entry> = { filteredContacts: [] };
  // Computed apart from the text, so another typed letter reuses the slices already indexed; a
  // changed list makes a new source.
  const source = computed(() => new AutocompleteSource(getEntries(), propertyNames));
  const found = observable.box(nothing, { deep: false });
  const setFound = action((result: SourceResult<Entry>) => found.set(result));
  let running: AbortController | undefined;

  const stopWatching = reaction(
    () => [source.get(), getFilter()] as const,
    ([list, filter]) => {
      // The old search is aborted first, so that it can't report after a pause. Clearing must come
      // before the new search, because a short list calls `setFound` before `search` returns, and
      // clearing afterwards would wipe out its result. An empty text just leaves the list cleared.
      running?.abort();
      running = new AbortController();
      setFound(nothing);
      if (filter) void list.search({ filter, limit: AUTOCOMPLETE_RESULTS_LIMIT, signal: running.signal }, setFound);
    },
    { fireImmediately: true },
  );
  return {
    get: () => found.get(),
    stop() {
      stopWatching();
      running?.abort();
    },
  };
}

/** Lists the best matches of each list, and completes from the history, else the contacts, else the address book. */
export function createDialedValueAutocomplete({
  getFilter,
  sipServerUrl,
  ...lists
}: AutocompleteInputs): DialedValueAutocomplete {
  const callHistory = followSearch(getFilter, lists.getCallHistory, AUTOCOMPLETE_HISTORY_PROPERTIES);
  const contacts = followSearch(getFilter, lists.getContacts, AUTOCOMPLETE_CONTACT_PROPERTIES);
  const addressBook = followSearch(getFilter, lists.getAddressBook, AUTOCOMPLETE_CONTACT_PROPERTIES);
  return {
    get filteredContacts() {
      return {
        callHistory: callHistory.get().filteredContacts,
        contacts: contacts.get().filteredContacts,
        addressBook: addressBook.get().filteredContacts,
      };
    },
    // A list counts here when its best match starts with the typed text; a merely similar one lets
    // the next list have its turn. So does a list still being searched, and the completion may
    // change once that one is done.
    get completion() {
      const call = callHistory.get().bestMatchStartingWithQuery;
      if (call) return completeFromHistory(call, getFilter(), sipServerUrl);
      const contact = contacts.get().bestMatchStartingWithQuery ?? addressBook.get().bestMatchStartingWithQuery;
      return contact ? completeFromContact(contact, getFilter()) : NO_COMPLETION;
    },
    destroy() {
      for (const search of [callHistory, contacts, addressBook]) search.stop();
    },
  };
}
