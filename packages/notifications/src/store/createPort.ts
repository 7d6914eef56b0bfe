/*
 * Builds the port as thin calls onto one `NotificationsModel`. Questions about switches read
 * `model.settings` at the time of the call, so an answer follows the latest change. Hiding and
 * removing hand the model a predicate over one field of a notification, while `show` comes
 * ready-made from the caller.
 */
import type { NotificationsPort } from '../catalogue/port';
import type { NotificationsModel } from '../model/NotificationsModel';
import { hasActiveGroup, hasActiveItem } from '../switches';

export function createPort(model: NotificationsModel, show: NotificationsPort['show']): NotificationsPort {
  return {
    settings: {
      hasActiveGroup: (groupId) => hasActiveGroup(model.settings, groupId),
      hasActiveItem: (groupId, category) => hasActiveItem(model.settings, groupId, category),
      // Leaving out `category` means the whole group, as in `setSwitches` of switches.ts.
      activateGroup: (groupId) => model.setSwitches({ groupId, active: true }),
      deactivateGroup: (groupId) => model.setSwitches({ groupId, active: false }),
      activateItem: (groupId, category) => model.setSwitches({ groupId, category, active: true }),
      deactivateItem: (groupId, category) => model.setSwitches({ groupId, category, active: false }),
    },
    // False for an empty list.
    hasActiveGroups: (groupIds) => groupIds.some((groupId) => hasActiveGroup(model.settings, groupId)),
    toggleGroup: (groupId) => model.toggleGroup(groupId),
    // An id listed twice is toggled twice.
    toggleGroups: (groupIds) => groupIds.forEach((groupId) => model.toggleGroup(groupId)),
    show,
    hideNotificationByCategory: (wanted) => model.hide(({ category }) => category === wanted),
    hideNotificationById: (wanted) => model.hide(({ id }) => id === wanted),
    hideNotificationsByGroup: (wanted) => model.hide(({ group }) => group === wanted),
    removeNotificationByCategory: (wanted) => model.remove(({ category }) => category === wanted),
    removeNotificationsByGroup: (wanted) => model.remove(({ group }) => group === wanted),
  };
}
