import { compareStructural as isEqual } from 'mobx';

import type { PreferenceId } from '../../preferences/preferenceSchema';
import { ensure, isPlainObject } from '../checks';
import { splitJournalName, type PreferencesData, type PreferencesJournal } from './records';

/** A change may be made where nobody else has made another one. */
export const canApply = (base: unknown, change: unknown, current: unknown) =>
  isEqual(current, base) || isEqual(current, change);

/** The fields that differ between `base` and `change`, laid over `current`. One that was changed there too stays. */
function mergeThreeWay(base: unknown, change: unknown, current: unknown): Record<string, unknown> {
  ensure(isPlainObject(change) && (current === undefined || isPlainObject(current)), 'INVALID_STORAGE_DTO');
  if (current === undefined) return structuredClone(change);
  const before = isPlainObject(base) ? base : {};
  const merged = { ...current };
  for (const key of Object.keys({ ...before, ...change })) {
    if (!canApply(before[key], change[key], current[key])) continue;
    if (key in change) merged[key] = change[key];
    else delete merged[key];
  }
  return structuredClone(merged);
}

/**
 * Folds the journals into `data`, of each writer only the newest. Their pages may be gone and can't be told of a conflict,
 * so there the stored value holds: a failure would keep every later page from starting.
 */
export function foldJournals(
  data: PreferencesData,
  journals: ReadonlyMap<string, PreferencesJournal>,
  isFolded: (name: string) => boolean,
): void {
  const names = [...journals.keys()].map(splitJournalName);
  for (const [name, journal] of journals) {
    const { writer, sequence } = splitJournalName(name);
    const isSuperseded = sequence > 0 && names.some((other) => other.writer === writer && other.sequence > sequence);
    if (isSuperseded || isFolded(name)) continue;
    for (const id of Object.keys(journal.data) as PreferenceId[]) {
      const [base, change] = [journal.baseline[id], journal.data[id]];
      if (journal.snapshotIds?.includes(id)) data[id] = mergeThreeWay(base, change, data[id]);
      else if (canApply(base, change, data[id])) data[id] = structuredClone(change);
    }
  }
}
