import { applyListChange, isValidObject } from '@pelora/utils';
import { compareStructural } from 'mobx';

import { readMembers, toText } from '../records/readRecords';
import { FAVORITES_GROUP_NAME } from '../records/values';
import type { ContactRecord, GroupRecord } from '../store/ContactsStore';

type Entry = ContactRecord | GroupRecord;
type Row = Readonly<Record<string, unknown>>;

/** Two clients may each have made favourites of their own. They are one group all the same. */
const toKey = ({ uuid, name }: Row) => (name === FAVORITES_GROUP_NAME ? FAVORITES_GROUP_NAME : toText(uuid));

const byKey = (entries: readonly Entry[]) => new Map(entries.map((entry) => [toKey(entry), entry]));

/** Does to a row of contacts or groups what has changed from `before` to `after`, and leaves its other fields alone. */
export function changeRow(row: Row, before: Row | undefined, after: Row): Row {
  // An empty e-mail and none are the same.
  const isChanged = ([field, value]: [string, unknown]) => (value || undefined) !== (before?.[field] || undefined);
  const changed = { ...row, ...Object.fromEntries(Object.entries(after).filter(isChanged)), uuid: row.uuid };
  if (!('contacts' in after)) return changed;
  const members = [row, before, after].map((state) => readMembers(state?.contacts)) as [string[], string[], string[]];
  return { ...changed, contacts: applyListChange(...members).map((uuid) => ({ uuid })) };
}

/**
 * Does to `rows` what the user has changed from `before` to `after`. What others have written there stays as it is,
 * readable or not. What they have deleted stays deleted, except a contact that the user has edited: the edit would be lost
 * unnoticed.
 */
export function changeRows(rows: readonly unknown[], before: readonly Entry[], after: readonly Entry[]): object[] {
  const old = byKey(before);
  const wanted = byKey(after);
  const present = new Set<string | undefined>();
  const kept = rows.flatMap((row) => {
    const key = isValidObject(row) ? toKey(row) : undefined;
    if (key === undefined) return [row];
    present.add(key);
    const [from, to] = [old.get(key), wanted.get(key)];
    if (from && !to) return [];
    return [to && !compareStructural(from, to) ? changeRow(row as Row, from, to) : row];
  });
  function isToBeAdded(entry: Entry): boolean {
    const key = toKey(entry);
    if (present.has(key)) return false;
    // A group also changes when a member of it is deleted.
    return !old.has(key) || !('contacts' in entry || compareStructural(old.get(key), entry));
  }
  return [...kept, ...after.filter(isToBeAdded)] as object[];
}
