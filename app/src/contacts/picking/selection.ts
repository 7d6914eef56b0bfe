/*
 * Keeps the choice of people for a picker and holds the helpers that compare entries. People are
 * matched by uuid when chosen and counted, but by number when one list is excluded from another.
 */
import { useState } from 'react';

/** A copy: the entry itself may leave its store while it is selected. */
export type Selected = Readonly<{ uuid: string; number: string }>;
export type ContactsSelection = ReturnType<typeof useContactsSelection>;

/**
 * One shared array, since the hook compares `initial` by identity: a new empty array on each
 * render would reset the state endlessly. Callers that pass a list must keep it stable for the
 * same reason.
 */
const NOBODY: readonly Selected[] = [];

export const toSelected = ({ uuid, number }: Selected): Selected => ({ uuid, number });

export function excludeByNumbers<Entry extends { readonly number: string }>(
  entries: readonly Entry[],
  others: readonly { readonly number: string }[],
): readonly Entry[] {
  // Numbers are compared as exact strings. Entries 10, 20, 30 without 20 give 10, 30, in their old
  // order.
  const numbers = new Set(others.map(({ number }) => number));
  return entries.filter(({ number }) => !numbers.has(number));
}

export const countUniqueContacts = (entries: readonly { readonly uuid: string }[]): number =>
  new Set(entries.map(({ uuid }) => uuid)).size;

/** Who is chosen, in the order of choosing. Another `initial` list replaces the choice. */
export function useContactsSelection(initial = NOBODY) {
  const [selectedContacts, setSelectedContacts] = useState(initial);
  const [taken, setTaken] = useState(initial);
  if (taken !== initial) {
    setTaken(initial);
    setSelectedContacts(initial);
  }
  return {
    selectedContacts,
    countSelectedContacts: selectedContacts.length,
    isAvailableToAddParticipants: selectedContacts.length > 0,
    hasSelected: (entry: Selected) => selectedContacts.some(({ uuid }) => uuid === entry.uuid),
    selectListItem: (entry: Selected) => setSelectedContacts([...selectedContacts, toSelected(entry)]),
    unselectListItem: (entry: Selected) =>
      setSelectedContacts(selectedContacts.filter(({ uuid }) => uuid !== entry.uuid)),
  };
}
