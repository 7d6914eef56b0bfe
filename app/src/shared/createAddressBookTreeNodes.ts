export type NestedGroup = { readonly uuid: string; readonly groups: readonly NestedGroup[] };
export type AddressBookTreeNode = { id: string; parent?: string; children: string[] };

const TOP_ID = '';

const idsOf = (groups: readonly NestedGroup[]) => groups.map(({ uuid }) => uuid);

function listNodes(siblings: readonly NestedGroup[], parent: string): AddressBookTreeNode[] {
  return siblings.flatMap(({ uuid, groups }) => [
    { id: uuid, parent, children: idsOf(groups) },
    ...listNodes(groups, uuid),
  ]);
}

/** The top of the address book, whose id is the empty text, and then each group before those inside it. */
export function createAddressBookTreeNodes(groups: readonly NestedGroup[]): AddressBookTreeNode[] {
  return [{ id: TOP_ID, children: idsOf(groups) }, ...listNodes(groups, TOP_ID)];
}
