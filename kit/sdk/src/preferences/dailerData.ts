/*
 * Describes the stored call history and its schema: a table of calls keyed by id, in which the id,
 * the server's url and ip and the start time are required and the other details may be absent. One
 * entry whose key differs from its id makes the whole record invalid.
 */
import {
  enumField,
  NUMBER_FIELD,
  objectField,
  optionalField,
  recordField,
  STRING_ARRAY_FIELD,
  STRING_FIELD,
  type ValueOf,
} from './fields';
import { createPreferenceSchema } from './preferenceSchema';

const CALL_HISTORY_ITEM_FIELD = objectField({
  id: STRING_FIELD,
  serverUrl: STRING_FIELD,
  serverIp: STRING_FIELD,
  startTime: NUMBER_FIELD,
  number: optionalField(STRING_FIELD),
  dialedPin: optionalField(STRING_FIELD),
  endTime: optionalField(NUMBER_FIELD),
  callerId: optionalField(STRING_FIELD),
  groupCallNumbers: optionalField(STRING_ARRAY_FIELD),
  type: optionalField(
    enumField(
      'SUCCESSFUL_OUTGOING_CALL',
      'FAILED_OUTGOING_CALL',
      'SUCCESSFUL_INCOMING_CALL',
      'FAILED_INCOMING_CALL',
      'DECLINED_INCOMING_CALL',
      'MISSED_INCOMING_CALL',
    ),
  ),
});
export type StoredCallHistoryItem = ValueOf<typeof CALL_HISTORY_ITEM_FIELD>;

export const dailerDataSchema = createPreferenceSchema({
  id: 'dailerData',
  legacyKeys: ['14:dailerDataStore'],
  writable: true,
  field: objectField({
    // Kept elsewhere by now: of whatever these two held an empty object is left.
    addressBook: objectField({}),
    contacts: objectField({}),
    callHistory: objectField({ _items: recordField(CALL_HISTORY_ITEM_FIELD) }),
  }),
  // `_items` is a required field and so needs no fallback here; an empty table passes. `{ a: { id:
  // 'b' } }` yields one issue for the table, which doesn't tell the entry.
  findIssue: ({ callHistory }) =>
    Object.entries(callHistory._items).some(([key, { id }]) => key !== id)
      ? { path: '$.callHistory._items', reason: 'History key must match its identifier' }
      : undefined,
});
