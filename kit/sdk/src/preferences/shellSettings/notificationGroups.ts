/*
 * Turns the provided `disable…` switches into states of notification groups, which are found by
 * the start of their ids. The catalogue in `initial` decides which groups exist: one function
 * reports a switch that fits none of them, the other builds the changed record from catalogue and
 * stored groups. Neither alters its arguments.
 */
import type { Preferences } from '../catalogue';
import type { ShellSwitches } from './clientSettings';

type Notifications = Preferences['notifications'];

/** The first prefix that fits counts. */
const SWITCHED_GROUPS = [
  ['disableConfirms', 'GROUP_CONFIRMS'],
  ['disableNotifications', 'GROUP_NOTIFICATIONS'],
  ['disableErrors', 'GROUP_ERRORS'],
] as const satisfies [name: keyof ShellSwitches, prefix: string][];

/** A provided switch that would switch nothing, since `initial` has no such group. */
export function findMissingGroupPrefix(
  switches: ShellSwitches,
  initial: Notifications | undefined,
): string | undefined {
  const ids = Object.keys(initial?.settings.groups ?? {});
  const missing = SWITCHED_GROUPS.find(
    ([name, prefix]) => switches[name]?.value !== undefined && !ids.some((id) => id.startsWith(prefix)),
  );
  return missing?.[1];
}

/**
 * The stored notifications with the provided switches in them; nothing when none applies. `initial` names all groups.
 */
export function applyProvisionedNotificationSwitches(
  switches: ShellSwitches,
  initial: Notifications | undefined,
  stored: Notifications | undefined,
): Notifications | undefined {
  const switched = Object.entries(initial?.settings.groups ?? {}).flatMap(([groupId, group]) => {
    const name = SWITCHED_GROUPS.find(([, prefix]) => groupId.startsWith(prefix))?.[0];
    const leaf = name && switches[name];
    if (leaf?.value === undefined) return [];
    // The switch says "disable" and the items say "active", so a provided true is stored as false.
    const active = !leaf.value;
    const storedGroup = stored?.settings.groups[groupId];
    const isOther = () => Object.values(storedGroup?.items ?? {}).some((item) => item.active !== active);
    // A group that is already stored is replaced only by force, and only if at least one item
    // differs. Otherwise an equal record would be reported as a change.
    if (storedGroup && !(leaf.overwriteUserSettings && isOther())) return [];
    const items = Object.entries(group.items).map(([id, item]) => [id, { ...item, active }]);
    return [[groupId, { ...group, items: Object.fromEntries(items) }]];
  });
  if (!switched.length) return undefined;
  // Switched groups come last and so replace stored ones of the same id; the other stored groups
  // stay.
  return {
    settings: { groups: { ...stored?.settings.groups, ...Object.fromEntries(switched) } },
    notificationsStack: stored?.notificationsStack ?? { _stack: {} },
  };
}
