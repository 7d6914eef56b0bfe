/*
 * Turns nested groups into a flat list of placed rows and picks out those that a window of pixels
 * touches. layOutTree walks the tree depth first, and its two inner functions share one running
 * offset, which gives each row its top and finally the total height. sliceRows relies on the rows
 * being in that order.
 */
import type { AddressBookContact } from '../addressBook/AddressBookContact';
import type { FilteredAddressBookGroup } from '../addressBook/AddressBookGroup';
import type { GetContactsWithoutUser } from '../records/isOwnNumberExcluded';

type Placed = { depth: number; top: number; height: number };
export type GroupRow = Placed & { group: FilteredAddressBookGroup; isOpen: boolean; isLeaf: boolean };
type ContactRow = Placed & { contact: AddressBookContact; additionalInfo?: string; isNearby: boolean };
export type TreeRow = GroupRow | ContactRow;

export type TreeContent = {
  groups: readonly FilteredAddressBookGroup[];
  /** Its own contacts stand after the groups. */
  rootGroup?: FilteredAddressBookGroup;
  hasOpenedGroup: (group: { uuid: string }) => boolean;
  getContactsWithoutUser: GetContactsWithoutUser;
};

// In pixels. With known heights only the rows in view have to be drawn.
const GROUP_HEIGHT = 36;
const CONTACT_HEIGHT = 52;
/**
 * A contact with a visible second line takes 52 + 16 = 68 pixels. The offsets hold only if the
 * rows are drawn at exactly these heights.
 */
const INFO_LINE_HEIGHT = 16;

/** The tree as it is unfolded, from top to bottom. */
export function layOutTree({ groups, rootGroup, hasOpenedGroup, getContactsWithoutUser }: TreeContent) {
  const rows: TreeRow[] = [];
  let top = 0;

  function addContacts(group: FilteredAddressBookGroup, depth: number, isLeaf: boolean) {
    const isNearby = group.groups.length > 0;
    for (const contact of getContactsWithoutUser(group.contacts)) {
      const additionalInfo = (isLeaf ? group.abbr : contact.abbr) || undefined;
      // A contact that shares its group with subgroups keeps the lower height even when it has
      // additional info.
      const height = additionalInfo && !isNearby ? CONTACT_HEIGHT + INFO_LINE_HEIGHT : CONTACT_HEIGHT;
      rows.push({ contact, additionalInfo, isNearby, depth, top, height });
      top += height;
    }
  }

  function addGroup(group: FilteredAddressBookGroup, depth: number) {
    const isOpen = hasOpenedGroup(group);
    // A group at depth 0 never counts as a leaf, even without subgroups, so its contacts show
    // their own abbr and not the group's.
    const isLeaf = depth > 0 && group.groups.length === 0;
    rows.push({ group, isOpen, isLeaf, depth, top, height: GROUP_HEIGHT });
    top += GROUP_HEIGHT;
    if (!isOpen) return;
    // Subgroups come before the group's own contacts. An open group with one closed subgroup and
    // one contact gives tops 0, 36 and 72, and a height of 72 + 52 = 124.
    for (const inner of group.groups) addGroup(inner, depth + 1);
    addContacts(group, depth + 1, isLeaf);
  }

  for (const group of groups) addGroup(group, 0);
  if (rootGroup) addContacts(rootGroup, 0, false);
  return { rows, height: top };
}

/** The rows that reach into the pixels between `from` and `to`. */
export function sliceRows(rows: readonly TreeRow[], from: number, to: number): TreeRow[] {
  const findFirst = (offset: number) => {
    const index = rows.findIndex(({ top, height }) => top + height > offset);
    return index < 0 ? rows.length : index;
  };
  // The end of a slice is exclusive, hence the 1. With three rows of 36 pixels, the window from 36
  // to 80 finds indexes 1 and 2 and returns both rows; past the last row, slice simply stops at
  // the end.
  return rows.slice(findFirst(from), findFirst(to) + 1);
}
