/*
 * Checks the notifications record in two shapes: a full one for what is in memory and a narrower
 * one for what is stored. Writing goes through both, with a check of the links between
 * notifications and a projection in between, while reading uses the stored shape alone. Snapshots
 * without a stack table can be completed by `ensureNotificationsStack` before they are decoded.
 */
import {
  isValidNotificationsStack,
  NOTIFICATION_TYPES,
  PERSISTED_NOTIFICATION_TYPES,
  projectStoredNotifications,
} from '@pelora/notifications';

import type { Validation } from '../contracts/storage';
import {
  BOOLEAN_FIELD,
  decodeDto,
  enumField,
  invalidResult,
  isPlainObject,
  NUMBER_FIELD,
  objectField,
  optionalField,
  recordField,
  STRING_FIELD,
  type Field,
} from './fields';
import { createPreferenceSchema } from './preferenceSchema';

const SETTINGS_FIELD = objectField({
  groups: recordField(
    objectField({
      id: STRING_FIELD,
      items: recordField(objectField({ id: STRING_FIELD, active: BOOLEAN_FIELD })),
    }),
  ),
});

/** The record with the notifications' own fields, which are narrower in storage than in memory. */
const notificationsField = <const Read extends Field, const Type extends Field, const Shown extends Field>(
  read: Read,
  type: Type,
  shown: Shown,
) =>
  objectField({
    settings: SETTINGS_FIELD,
    notificationsStack: objectField({
      _head: optionalField(STRING_FIELD),
      _tail: optionalField(STRING_FIELD),
      _stack: recordField(
        objectField({
          id: STRING_FIELD,
          read,
          type,
          message: STRING_FIELD,
          category: STRING_FIELD,
          group: STRING_FIELD,
          timestamp: NUMBER_FIELD,
          linkToNext: optionalField(STRING_FIELD),
          linkToPrev: optionalField(STRING_FIELD),
          shown,
          values: optionalField(recordField(optionalField({ kind: 'notification-value' }))),
        }),
      ),
    }),
  });

const FULL_FIELD = notificationsField(BOOLEAN_FIELD, enumField(...NOTIFICATION_TYPES), optionalField(BOOLEAN_FIELD));
/**
 * `read` and `shown` accept only false and must both be present, so a read or already shown
 * notification can't pass as stored. The types are limited to those that are persisted.
 */
const STORED_FIELD = notificationsField(enumField(false), enumField(...PERSISTED_NOTIFICATION_TYPES), enumField(false));

const stored = createPreferenceSchema({
  id: 'notifications',
  legacyKeys: ['14:notificationsStore'],
  writable: true,
  field: STORED_FIELD,
  // Field checks can't see whether `_head`, `_tail` and the links fit the entries of `_stack`, so
  // that is tested on the record as a whole.
  findIssue: ({ notificationsStack }) => findBrokenLink(notificationsStack),
});

function findBrokenLink(stack: Parameters<typeof isValidNotificationsStack>[0]) {
  return isValidNotificationsStack(stack)
    ? undefined
    : { path: '$.notificationsStack', reason: 'Invalid notification references' };
}

/** Takes what the notifications store holds, and keeps of it what a restart may bring back. */
export const notificationsSchema: typeof stored = Object.freeze({
  ...stored,
  encode(value: unknown) {
    // The last argument turns a Date among a notification's `values` into text, which decoding
    // alone would refuse.
    const full = decodeDto(value, FULL_FIELD, true);
    if (full.status === 'invalid') return full;
    // Tested before the projection, so that a broken chain is reported as such and not as a failed
    // projection.
    const issue = findBrokenLink(full.value.notificationsStack);
    if (issue) return { status: 'invalid', issues: [issue] } satisfies Validation<never>;
    try {
      // The projected record is checked again against the stored shape, so whatever the projection
      // leaves in must satisfy the narrower fields.
      return stored.encode(projectStoredNotifications(full.value));
    } catch {
      return invalidResult('$.notificationsStack', 'Cannot project notification snapshot');
    }
  },
});

/** A record that holds the user's switches but never held a notification has no stack table yet. */
export function ensureNotificationsStack(value: unknown): unknown {
  // Anything without a plain `notificationsStack` goes back untouched, and the schema then refuses
  // it with its own reason.
  if (!isPlainObject(value) || !isPlainObject(value.notificationsStack)) return value;
  // Even a malformed table is left as it is: replacing it with an empty one would hide the fault
  // from the decoder.
  if (value.notificationsStack._stack !== undefined) return value;
  // Copies both levels, so the caller's snapshot isn't changed.
  return { ...value, notificationsStack: { ...value.notificationsStack, _stack: {} } };
}
