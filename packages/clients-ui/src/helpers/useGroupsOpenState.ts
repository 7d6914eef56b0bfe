/*
 * Keeps the uuids of the open groups in one flat set, whatever their depth, so closing a group
 * doesn't forget which of its subgroups were open.
 */
import { useState } from 'react';

export type GroupTree = { uuid: string; groups?: readonly GroupTree[] };

const flatten = (groups: readonly GroupTree[]): GroupTree[] =>
  groups.flatMap((group) => [group, ...flatten(group.groups ?? [])]);

/** Which groups of a tree are open. At first none is. */
export function useGroupsOpenState({ groups }: { groups: readonly GroupTree[] }) {
  const [opened, setOpened] = useState<ReadonlySet<string>>(new Set());
  const uuids = flatten(groups).map(({ uuid }) => uuid);
  // True for an empty tree too, where `openAllGroups` then does nothing.
  const isOpenAll = uuids.every((uuid) => opened.has(uuid));

  const openAllGroups = () => {
    if (!isOpenAll) setOpened(new Set(uuids));
  };
  return {
    isOpenAll,
    hasOpenedGroup: ({ uuid }: { uuid: string }) => opened.has(uuid),
    toggleGroup: ({ uuid }: { uuid: string }) =>
      setOpened((current) => {
        const next = new Set(current);
        // `delete` gives false for a uuid that wasn't there, which is then added: one lookup
        // decides the direction.
        if (!next.delete(uuid)) next.add(uuid);
        return next;
      }),
    openAllGroups,
    toggleOpenAll: () => (isOpenAll ? setOpened(new Set()) : openAllGroups()),
  };
}
