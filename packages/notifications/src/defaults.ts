import { CATALOGUE } from './catalogue/catalogue';
import { isGroup, type Group } from './catalogue/groups';
import { linkNotifications, type NotificationsSnapshot } from './snapshot';
import type { NotificationSettingsSnapshot } from './switches';

const groups = Object.values<Group | Readonly<Record<string, Group>>>(CATALOGUE).flatMap((definition) =>
  isGroup(definition) ? [definition] : Object.values(definition),
);

const uncontrolledIds = new Set<string>(Object.values(CATALOGUE.uncontrolled).map(({ groupId }) => groupId));

/**
 * Every switch of the catalogue, as the user left it: one that isn't stored is on. Groups without a switch are on whatever is
 * stored, or the question for an untrusted certificate could never be asked again.
 */
function completeSettings(stored?: NotificationSettingsSnapshot): NotificationSettingsSnapshot {
  const completed = groups.map(({ groupId, rows }) => {
    const storedItems = uncontrolledIds.has(groupId) ? undefined : stored?.groups[groupId]?.items;
    const items = Object.values(rows).map(({ category }) => [
      category,
      { id: category, active: storedItems?.[category]?.active !== false },
    ]);
    return [groupId, { id: groupId, items: Object.fromEntries(items) }];
  });
  return { groups: Object.fromEntries(completed) };
}

export const DEFAULT_NOTIFICATION_SETTINGS = completeSettings();

/** The state that a store begins with. */
export function normalizeNotificationsState(stored?: NotificationsSnapshot): NotificationsSnapshot {
  return {
    settings: completeSettings(stored?.settings),
    notificationsStack: stored?.notificationsStack ?? linkNotifications([]),
  };
}
