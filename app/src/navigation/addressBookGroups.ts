import { createAddressBookTreeNodes, type NestedGroup } from '../shared';
import { createNavigationStore, type NavigationStore } from './NavigationStore';

type FilledGroup<Group> = { readonly contacts: readonly unknown[]; readonly groups: readonly Group[] };
type Named = { readonly uuid: string; readonly name: string; readonly abbr?: string; readonly parentGroup?: unknown };

export type FlatGroup<Group extends Named & FilledGroup<Group>> = Pick<Group, keyof Named | 'contacts'> & {
  groups: FlatGroup<Group>[];
};

/**
 * Returns what makes a store for going back and forth among the groups as they are at that moment. The id of its active
 * route is the uuid of the group that is open, and empty at the top. The caller destroys it.
 */
export function createGroupNavigationStore({
  addressBookStore,
}: {
  addressBookStore: { readonly groups: readonly NestedGroup[] };
}): () => NavigationStore {
  return () => createNavigationStore(createAddressBookTreeNodes(addressBookStore.groups));
}

/** Two levels at most: each group, and under it all groups inside it that hold contacts. What holds none is dropped. */
export function flattenGroupsWithContacts<Group extends Named & FilledGroup<Group>>(
  groups: readonly Group[],
): FlatGroup<Group>[] {
  // By name: spreading a model would miss its computed members.
  const copy = ({ uuid, name, abbr, parentGroup, contacts }: Group, inside: FlatGroup<Group>[]) =>
    ({ uuid, name, abbr, parentGroup, contacts, groups: inside }) as FlatGroup<Group>;
  const collect = (group: Group): FlatGroup<Group>[] =>
    group.groups.flatMap((child) => [...(child.contacts.length > 0 ? [copy(child, [])] : []), ...collect(child)]);

  return groups.flatMap((group) => {
    const inside = collect(group);
    return group.contacts.length > 0 || inside.length > 0 ? [copy(group, inside)] : [];
  });
}

/** The groups around a group, nearest first. */
export function getParentGroups<Group extends { readonly parentGroup?: Group }>({
  parentGroup,
}: {
  readonly parentGroup?: Group;
}): Group[] {
  return parentGroup ? [parentGroup, ...getParentGroups<Group>(parentGroup)] : [];
}
