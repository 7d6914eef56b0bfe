/*
 * Checks the plain-data side of notifications: what a restart keeps of a snapshot, which stored
 * links are accepted, and how stored switches are matched with the catalogue. Two helpers build
 * stacks in their stored form, so no store is needed and wrong links can be written by hand.
 */
import { expect, test } from 'vitest';

import {
  DEFAULT_NOTIFICATION_SETTINGS,
  isValidNotificationsStack,
  normalizeNotificationsState,
  projectStoredNotifications,
  type NotificationsStackSnapshot,
  type StoredNotification,
} from './index';

const notification = (id: string, fields: Partial<StoredNotification> = {}): StoredNotification => ({
  id,
  type: 'info',
  message: 'settingsSaved',
  category: 'SETTINGS_SAVED',
  group: 'GROUP_NOTIFICATIONS_CONFERENCES',
  timestamp: 1,
  read: false,
  ...fields,
});

/**
 * The order of the arguments stands for oldest first. `_head` and `_tail` are left out, so a case
 * that needs one adds it itself.
 */
const stackOf = (...notifications: StoredNotification[]): NotificationsStackSnapshot => ({
  _stack: Object.fromEntries(notifications.map((item) => [item.id, item])),
});

test('a restart keeps what is unread and can be read, linked anew', () => {
  const notificationsStack = stackOf(
    notification('read', { read: true, linkToNext: 'first' }),
    notification('first', { linkToPrev: 'read', linkToNext: 'question', shown: true }),
    notification('question', { type: 'confirmation', linkToPrev: 'first', linkToNext: 'last' }),
    notification('last', { type: 'error', linkToPrev: 'question', linkToNext: 'warning' }),
    notification('warning', { type: 'warning', linkToPrev: 'last' }),
  );
  // Of the five, 'read' goes because it was read, 'question' and 'warning' because of their types.
  // That makes 'first' and 'last' neighbours, so their old links would lead nowhere. `toEqual`
  // overlooks keys that are undefined, such as `linkToPrev` of 'first'.
  expect(projectStoredNotifications({ settings: DEFAULT_NOTIFICATION_SETTINGS, notificationsStack })).toEqual({
    settings: DEFAULT_NOTIFICATION_SETTINGS,
    notificationsStack: {
      _head: 'last',
      _tail: 'first',
      _stack: {
        first: notification('first', { shown: false, linkToNext: 'last' }),
        last: notification('last', { type: 'error', shown: false, linkToPrev: 'first' }),
      },
    },
  });
});

// A missing link or end is valid, but one that is given must be an own key of `_stack`; 'toString'
// is merely inherited and fails. In the last case the walk from a passes b and c and meets b
// again, so waiting for a return to a would never end.
test.each<[title: string, stack: NotificationsStackSnapshot, isValid: boolean]>([
  ['an empty stack', { _stack: {} }, true],
  ['a chain', stackOf(notification('a', { linkToNext: 'b' }), notification('b', { linkToPrev: 'a' })), true],
  ['an unknown head', { _head: 'b', ...stackOf(notification('a')) }, false],
  ['a link to nothing', stackOf(notification('a', { linkToPrev: 'b' })), false],
  ['a name of every object', { _tail: 'toString', _stack: {} }, false],
  ['a wrong key', { _stack: { a: notification('b') } }, false],
  [
    'a circle behind a straight piece',
    stackOf(
      notification('a', { linkToNext: 'b' }),
      notification('b', { linkToNext: 'c' }),
      notification('c', { linkToNext: 'b' }),
    ),
    false,
  ],
])('stored links: %s', (_title, stack, isValid) => {
  expect(isValidNotificationsStack(stack)).toBe(isValid);
});

test('stored switches are completed from the catalogue', () => {
  const stored = {
    GROUP_ERRORS_CHAT: {
      id: 'GROUP_ERRORS_CHAT',
      items: {
        FAILED_TO_CLEAR_CHAT: { id: 'FAILED_TO_CLEAR_CHAT', active: false },
        GONE: { id: 'GONE', active: false },
      },
    },
    GROUP_GONE: { id: 'GROUP_GONE', items: {} },
  };
  const { settings } = normalizeNotificationsState({
    settings: { groups: stored },
    notificationsStack: { _stack: {} },
  });
  // Comparing the keys as arrays checks their order too: GROUP_GONE is dropped, and groups that
  // weren't stored stand at their catalogue places.
  expect(Object.keys(settings.groups)).toEqual(Object.keys(DEFAULT_NOTIFICATION_SETTINGS.groups));
  // The stored `false` survives, GONE is dropped, and the two items that weren't stored come in as
  // active.
  expect(settings.groups.GROUP_ERRORS_CHAT?.items).toEqual({
    FAILED_TO_ENABLE_CHAT: { id: 'FAILED_TO_ENABLE_CHAT', active: true },
    FAILED_TO_DISABLE_CHAT: { id: 'FAILED_TO_DISABLE_CHAT', active: true },
    FAILED_TO_CLEAR_CHAT: { id: 'FAILED_TO_CLEAR_CHAT', active: false },
  });
});
