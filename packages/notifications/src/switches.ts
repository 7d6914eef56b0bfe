/** The user's switches: one for each category of each group. What they don't know is off and can't be switched. */
export type NotificationSettingsSnapshot = {
  readonly groups: Readonly<Record<string, NotificationGroupSwitches>>;
};

type NotificationGroupSwitches = {
  readonly id: string;
  readonly items: Readonly<Record<string, { readonly id: string; readonly active: boolean }>>;
};

/** A group is on while any of its categories is. */
export function hasActiveGroup({ groups }: NotificationSettingsSnapshot, groupId: string): boolean {
  return Object.values(groups[groupId]?.items ?? {}).some(({ active }) => active);
}

export function hasActiveItem({ groups }: NotificationSettingsSnapshot, groupId: string, category: string): boolean {
  return groups[groupId]?.items[category]?.active ?? false;
}

/** The same switches with one category of a group set, or all of them. */
export function setSwitches(
  settings: NotificationSettingsSnapshot,
  { groupId, category, active }: { groupId: string; category?: string; active: boolean },
): NotificationSettingsSnapshot {
  const group = settings.groups[groupId];
  if (!group) return settings;
  const items = Object.entries(group.items).map(([id, item]) => [
    id,
    category === undefined || category === id ? { ...item, active } : item,
  ]);
  return { groups: { ...settings.groups, [groupId]: { ...group, items: Object.fromEntries(items) } } };
}
