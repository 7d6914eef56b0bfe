/*
 * Builds the state behind both kinds of address book tree: the search text, the folding and the
 * groups to show. The navigating kind adds a history, whose active route names the root group, and
 * that root in turn narrows the groups shown. The filtered groups are memoized, so they are worked
 * out again only when the book, the text, the root or the mode changes.
 */
import { useGroupsOpenState } from '@pelora/clients-ui';
import { destroy } from 'mobx-state-tree';
import { useEffect, useMemo, useState } from 'react';

import { createGroupNavigationStore, flattenGroupsWithContacts, type NavigationStore } from '../../navigation';
import { alwaysTrue } from '../../shared';
import type { AddressBookGroup, FilteredAddressBookGroup } from '../addressBook/AddressBookGroup';
import { filterGroups } from '../addressBook/AddressBookGroup';
import type { AddressBookStore } from '../addressBook/AddressBookStore';
import { useFilter } from '../lists/listParts';

/**
 * Only useAddressBookNavigationTree fills the optional members; what draws the tree can test for
 * them.
 */
export type AddressBookTree = ReturnType<typeof useAddressBookTree> & {
  rootGroup?: AddressBookGroup;
  isAllContactsMode?: boolean;
  toggleAllContactsMode?: () => void;
  openAsRoot?: (uuid: string) => void;
};

/** The search text and the open groups. A search opens them all, so that no match is hidden. */
function useAddressBookFilter(addressBookStore: AddressBookStore, foldable: Parameters<typeof useGroupsOpenState>[0]) {
  const [filter, setText] = useFilter(addressBookStore.isEmpty);
  const folding = useGroupsOpenState(foldable);
  // Clearing the text resets the filter, but nothing here folds the groups again.
  const setFilter = (text: string) => {
    setText(text);
    if (text !== '') folding.openAllGroups();
  };
  return { filter, setFilter, ...folding };
}

/** For an observer. */
export function useAddressBookTree(addressBookStore: AddressBookStore) {
  const all = addressBookStore.groups;
  const state = useAddressBookFilter(addressBookStore, { groups: all });
  const groups: readonly FilteredAddressBookGroup[] = useMemo(
    () => filterGroups(all, state.filter),
    [all, state.filter],
  );
  return { ...state, groups };
}

/** Starts anew at the top whenever the book is loaded anew. */
function useGroupNavigation(groups: readonly AddressBookGroup[]): NavigationStore | undefined {
  // The store is kept together with the groups it was made from, so that one belonging to an
  // earlier book can be recognised.
  const [current, setCurrent] = useState<{ groups: typeof groups; store: NavigationStore }>();
  useEffect(() => {
    const store = createGroupNavigationStore({ addressBookStore: { groups } })();
    // oxlint-disable-next-line react/set-state-in-effect -- made while rendering, it might never be ended
    setCurrent({ groups, store });
    // A destroyed mobx-state-tree node must no longer be used. The microtask puts the end off
    // until the running synchronous work is over, in which components may still hold the store.
    return () => queueMicrotask(() => destroy(store));
  }, [groups]);
  // Between the arrival of new groups and the effect, the state still holds the old store. The
  // comparison hides it for that render.
  return current?.groups === groups ? current.store : undefined;
}

type Nested = { uuid: string; groups: readonly Nested[] };

/** The groups inside it take its place. */
const withoutGroup = (groups: readonly Nested[], uuid: string | undefined): Nested[] =>
  groups.flatMap((group) =>
    group.uuid === uuid ? group.groups : { uuid: group.uuid, groups: withoutGroup(group.groups, uuid) },
  );

/** For an observer. */
export function useAddressBookNavigationTree(addressBookStore: AddressBookStore) {
  const all = addressBookStore.groups;
  const navigationStore = useGroupNavigation(all);
  const rootGroup = addressBookStore.findGroupById(navigationStore?.activeRoute?.id ?? '');
  // The root is not drawn as a row, so it cannot be folded and is left out here, its children
  // moving up. If A holds B and C and A is the root, the groups that fold are B and C.
  const state = useAddressBookFilter(addressBookStore, { groups: withoutGroup(all, rootGroup?.uuid) });
  const [isAllContactsMode, setIsAllContactsMode] = useState(false);
  const { filter } = state;

  const groups = useMemo((): readonly FilteredAddressBookGroup[] => {
    // Without a root group the whole book is filtered.
    const found = rootGroup?.filter(filter)?.groups ?? filterGroups(all, filter);
    const shown = isAllContactsMode ? flattenGroupsWithContacts(found) : found;
    // Keeps the root from being listed inside itself.
    return shown.filter(({ uuid }) => uuid !== rootGroup?.uuid);
  }, [all, rootGroup, filter, isAllContactsMode]);

  // The hasOpenedGroup below has to follow the spread to replace the stored one. All-contacts mode
  // thus shows each group as open without touching the real folding, which is back when the mode
  // ends.
  return {
    ...state,
    hasOpenedGroup: isAllContactsMode ? alwaysTrue : state.hasOpenedGroup,
    groups,
    rootGroup,
    navigationStore,
    isAllContactsMode,
    toggleAllContactsMode: () => setIsAllContactsMode(!isAllContactsMode),
    openAsRoot: (uuid: string) => navigationStore?.activateRoute(uuid),
  };
}
