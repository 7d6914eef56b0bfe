/*
 * Defines the stored shapes of preferences and turns unknown values into them, or throws. An
 * envelope or journal is checked for format, generation and revision, then its data is decoded id
 * by id with the schemas of the variant. One bad entry refuses the whole record, so callers never
 * get part of one. The parsers build new objects from the fields they know, and journal names
 * carry the writer and sequence by which newer journals replace older ones.
 */
import type { ApplicationVariant } from '../../contracts/variants';
import { isPreferenceId, STORAGE_SCHEMAS } from '../../preferences/catalogue';
import type { PreferenceId } from '../../preferences/preferenceSchema';
import { ensure, hasOnlyKeys, isFilledText, isListOfUniqueTexts, isPlainObject, isSafeIntegerFrom } from '../checks';

export type PreferencesData = Partial<Record<PreferenceId, unknown>>;

/** The one record with what all pages have saved. */
export interface PreferencesEnvelope {
  formatVersion: 1 | 2;
  generation: number;
  variant: ApplicationVariant;
  revision: number;
  /** Journals whose changes are in `data` already, should their removal have failed. */
  appliedJournals: string[];
  data: PreferencesData;
  /** Where the data came from, if from the keys of earlier versions. */
  legacySource?: { transitionId: string; sourceEpoch: number; importedRevision: number };
}

/** All unsaved changes of one page, written when it had no time to wait for a lock. */
export interface PreferencesJournal {
  formatVersion: 1 | 2;
  generation: number;
  baseRevision: number;
  /** What each change was made against. */
  baseline: PreferencesData;
  data: PreferencesData;
  /** The changes that are merged field by field. */
  snapshotIds?: PreferenceId[];
}

export const ENVELOPE = 'envelope';
export const JOURNAL_PREFIX = 'journal:';

export const isJournalName = (name: string) => name.startsWith(JOURNAL_PREFIX);

/** Their value is a text, that of all others a record. */
export const isScalarId = (id: string) => id === 'locale' || id === 'pwaState';

export function splitJournalName(name: string): { writer: string; sequence: number } {
  // `journal:abc:12` gives the writer `journal:abc` and the sequence 12. Without a number at the
  // end, or with a leading zero as in `journal:abc:07`, the whole name is the writer and the
  // sequence is 0.
  const [, writer = name, digits] = /^(.*):([1-9]\d*)$/s.exec(name) ?? [];
  const sequence = Number(digits);
  // Digits beyond the safe integers would compare wrongly, so such a name counts as one without a
  // sequence.
  return Number.isSafeInteger(sequence) ? { writer, sequence } : { writer: name, sequence: 0 };
}

function decodeStorageRecord(variant: ApplicationVariant, record: unknown): PreferencesData {
  ensure(isPlainObject(record), 'INVALID_STORAGE_DATA');
  const entries = Object.entries(record).map(([id, value]) => {
    ensure(isPreferenceId(id), 'UNSUPPORTED_STORAGE_SCHEMA');
    // The decoded value is kept, not the stored one, so whatever the schema changes while decoding
    // takes effect here.
    const decoded = STORAGE_SCHEMAS[variant][id].decode(value);
    ensure(decoded.status === 'valid', 'INVALID_STORAGE_DTO');
    return [id, decoded.value];
  });
  return Object.fromEntries(entries) as PreferencesData;
}

export function parseStorageEnvelope(
  value: unknown,
  variant: ApplicationVariant,
  generation: number,
): PreferencesEnvelope {
  ensure(isPlainObject(value), 'UNSUPPORTED_STORAGE_ENVELOPE');
  const { formatVersion, revision, legacySource } = value;
  const isOwn = value.generation === generation && value.variant === variant;
  ensure(
    (formatVersion === 1 || formatVersion === 2) && isOwn && isSafeIntegerFrom(0, revision),
    'UNSUPPORTED_STORAGE_ENVELOPE',
  );
  // The list may be missing only at revision 0, before anything was saved. Later its absence is an
  // error, since journals already in the data might be applied again.
  const { appliedJournals = revision === 0 ? [] : undefined } = value;
  ensure(isListOfUniqueTexts(appliedJournals) && appliedJournals.every(isJournalName), 'UNSUPPORTED_STORAGE_RECEIPTS');
  const data = decodeStorageRecord(variant, value.data);
  const envelope: PreferencesEnvelope = {
    formatVersion,
    generation,
    variant,
    revision,
    appliedJournals: [...appliedJournals],
    data,
  };
  return legacySource === undefined ? envelope : { ...envelope, legacySource: parseProvenance(legacySource, revision) };
}

function parseProvenance(value: unknown, revision: number): PreferencesEnvelope['legacySource'] {
  ensure(hasOnlyKeys(value, ['transitionId', 'sourceEpoch', 'importedRevision']), 'UNSUPPORTED_STORAGE_PROVENANCE');
  const { transitionId, sourceEpoch, importedRevision } = value;
  // An import can't be newer than the envelope that holds it: at revision 4 an `importedRevision`
  // of 5 is refused.
  ensure(
    isFilledText(transitionId) &&
      isSafeIntegerFrom(1, sourceEpoch) &&
      isSafeIntegerFrom(1, importedRevision) &&
      importedRevision <= revision,
    'UNSUPPORTED_STORAGE_PROVENANCE',
  );
  return { transitionId, sourceEpoch, importedRevision };
}

export function parseStorageJournal(
  value: unknown,
  variant: ApplicationVariant,
  generation: number,
  revision: number,
): PreferencesJournal {
  const code = 'UNSUPPORTED_STORAGE_JOURNAL';
  ensure(isPlainObject(value), code);
  const { formatVersion, baseRevision, snapshotIds = [] } = value;
  ensure((formatVersion === 1 || formatVersion === 2) && value.generation === generation, code);
  // A journal builds on an envelope that was already stored. One with base 7 beside an envelope at
  // 5 is refused.
  ensure(isSafeIntegerFrom(0, baseRevision) && baseRevision <= revision, code);
  const data = decodeStorageRecord(variant, value.data);
  const baseline = decodeStorageRecord(variant, value.baseline);
  // A baseline without a change has no meaning. The reverse is allowed: a change without a
  // baseline was made where no value was stored.
  ensure(
    Object.keys(baseline).every((id) => id in data),
    code,
  );
  // A journal holds changes by a page, so ids that the variant can't write have no place in it.
  ensure(
    Object.keys(data).every((id) => isPreferenceId(id) && STORAGE_SCHEMAS[variant][id].writable),
    code,
  );
  ensure(isListOfUniqueTexts(snapshotIds) && snapshotIds.every(isPreferenceId), code);
  // Merging field by field needs a record on both sides, which a text can't give.
  ensure(
    snapshotIds.every((id) => id in data && !isScalarId(id)),
    code,
  );
  return { formatVersion, generation, baseRevision, baseline, data, ...(snapshotIds.length > 0 && { snapshotIds }) };
}

export function getNextRevision({ revision }: PreferencesEnvelope): number {
  // Above the largest safe integer two revisions could compare as equal, so saving stops there.
  ensure(Number.isSafeInteger(revision + 1), 'UNSUPPORTED_STORAGE_REVISION');
  return revision + 1;
}
