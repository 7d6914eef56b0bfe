import { compareStructural as isEqual } from 'mobx';

import { mergeUnchangedFields } from '../../preferences/mergeUnchangedFields';
import type { PreferenceId } from '../../preferences/preferenceSchema';
import type { ApplicationSdkStorageError } from '../../storage/storageError';
import { ensure } from '../checks';
import { canApply } from './merge';
import { isScalarId, type PreferencesData, type PreferencesJournal } from './records';

export interface SnapshotBinding {
  id: PreferenceId;
  /** Gives the store's snapshot, encoded. */
  read: () => unknown;
  dispose?: () => void;
  current?: unknown;
  /** What this binding saved last, or began with. */
  previous?: unknown;
  /** What was stored at that time. */
  scalarBaseline?: unknown;
  error?: ApplicationSdkStorageError;
}

interface DraftEntry {
  value: unknown;
  /** What the change was made against. */
  baseline: unknown;
  /** Only a store's record has one: it is merged field by field. */
  binding?: SnapshotBinding;
  source?: SnapshotBinding;
}

/** The changes of this page that the envelope doesn't have yet. Values are never changed in place. */
export class Drafts {
  readonly #entries = new Map<PreferenceId, DraftEntry>();

  get size(): number {
    return this.#entries.size;
  }

  get(id: PreferenceId): unknown {
    return this.#entries.get(id)?.value;
  }

  /**
   * Tells whether anything has changed. A change that is taken back leaves no draft, unless it `mayBeStored` meanwhile.
   * `source` is the store that the value belongs to, and with `isBound` it has come from there.
   */
  record(
    id: PreferenceId,
    value: unknown,
    {
      source,
      isBound,
      committed,
      mayBeStored,
    }: { source?: SnapshotBinding; isBound: boolean; committed: unknown; mayBeStored: boolean },
  ): boolean {
    const existing = this.#entries.get(id);
    const binding = isScalarId(id) ? undefined : source;
    const isBoundScalar = isBound && !binding && source !== undefined;
    // A store that still has what it began with doesn't take back the choice of another page.
    if (isBoundScalar && existing?.source !== source && isEqual(value, source.previous)) {
      if (source.scalarBaseline !== undefined || committed !== undefined) return false;
    }

    const isContinued = existing !== undefined && existing.binding === binding && existing.source === source;
    const freshBaseline = isBoundScalar ? source.scalarBaseline : (binding?.previous ?? committed);
    const baseline = isContinued ? existing.baseline : freshBaseline;
    if (isContinued ? isEqual(existing.value, value) : !existing && !binding && isEqual(value, baseline)) return false;

    const isTakenBack = binding
      ? isEqual(binding.previous, value) && isEqual(mergeUnchangedFields(baseline, value, committed), committed)
      : isEqual(value, baseline);
    if (isTakenBack && !mayBeStored) this.#entries.delete(id);
    else this.#entries.set(id, { value, baseline, binding, source });
    return true;
  }

  applyTo(data: PreferencesData): void {
    for (const [id, { value, baseline, binding }] of this.#entries) {
      const isInConflict = !binding && !canApply(baseline, value, data[id]);
      // Every open page asks about the installation. An answer that came too late must not keep its page from saving.
      if (isInConflict && id === 'pwaState') continue;
      ensure(!isInConflict, 'STORAGE_CONFLICT');
      data[id] = binding ? mergeUnchangedFields(baseline, value, data[id]) : value;
    }
  }

  markCommitted(data: PreferencesData): void {
    for (const [id, { value, source }] of this.#entries) {
      if (source) Object.assign(source, { previous: value, scalarBaseline: data[id] });
    }
    this.#entries.clear();
  }

  /** Against what is `committed` now, so that a change counts which another page has made before it. */
  toJournal(committed: PreferencesData): Pick<PreferencesJournal, 'baseline' | 'data' | 'snapshotIds'> {
    const baseline: PreferencesData = {};
    const data: PreferencesData = {};
    const snapshotIds: PreferenceId[] = [];
    for (const [id, { value, baseline: before, binding }] of this.#entries) {
      const stored = (binding && committed[id]) ?? before;
      if (stored !== undefined) baseline[id] = stored;
      data[id] = binding ? mergeUnchangedFields(before, value, stored) : value;
      if (binding) snapshotIds.push(id);
    }
    return { baseline, data, ...(snapshotIds.length > 0 && { snapshotIds }) };
  }
}
