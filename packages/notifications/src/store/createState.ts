/*
 * Derives the readable state of the store from its `NotificationsLifecycle`. Nothing is kept here:
 * each getter or function asks the lifecycle anew, for settings through its snapshot and for
 * notifications through its rows. The rows then pass through the filters of rows.ts, so the list
 * and the toasts are two views of the same rows.
 */
import type { NotificationGroupId } from '../catalogue/notificator';
import { hasActiveGroup, hasActiveItem } from '../switches';
import type { NotificationsLifecycle } from './NotificationsLifecycle';
import { listRows, sortByType, type NotificationRow } from './rows';

/** What screens read. It can still be read after the end of the store. */
export function createState(lifecycle: NotificationsLifecycle) {
  const getSettings = () => lifecycle.getSnapshot().settings;
  // Once the lifecycle isn't active, no row counts as shown, even if its own `shown` is still set;
  // `notifications` and `listed` go on reading the rows.
  const getShown = (): readonly NotificationRow[] =>
    lifecycle.isActive() ? lifecycle.rows().filter(({ shown }) => shown) : [];
  return {
    hasActiveGroup: (groupId: NotificationGroupId) => hasActiveGroup(getSettings(), groupId),
    hasActiveGroups: (groupIds: readonly NotificationGroupId[]) =>
      groupIds.some((groupId) => hasActiveGroup(getSettings(), groupId)),
    hasActiveItem: (groupId: NotificationGroupId, category: string) => hasActiveItem(getSettings(), groupId, category),
    get phase() {
      return lifecycle.getPhase();
    },
    get settings() {
      return getSettings();
    },
    get groups() {
      return Object.values(getSettings().groups).map(({ id, items }) => ({
        id,
        items: Object.values(items),
        active: hasActiveGroup(getSettings(), id),
      }));
    },
    /** All notifications, oldest first. */
    get notifications() {
      return lifecycle.rows();
    },
    /** The notification list, newest first. */
    get listed() {
      return listRows(lifecycle.rows());
    },
    get countNotifications() {
      return this.listed.length;
    },
    // Counted before `sortByType` holds back prompts: with five `info-actions` shown, this adds
    // five while `shownByType` has three.
    get countShownNotifications() {
      return getShown().length;
    },
    /** The toasts and dialogs of this moment. */
    get shownByType() {
      return sortByType(getShown());
    },
    getSnapshot: () => lifecycle.getSnapshot(),
  };
}
