/*
 * Performs the copying part of a move, under a permit that the caller supplies. Behind the writer
 * gate it reads the envelope, decides whether it may be replaced, gathers the old values, writes
 * them, reads them back and hands the result to the target. The `legacySource` mark makes a
 * repeated attempt recognisable, so the copy can be run again after breaking off.
 */
import { compareStructural as isEqual } from 'mobx';

import { PREFERENCE_IDS } from '../../preferences/catalogue';
import type { PreferenceId } from '../../preferences/preferenceSchema';
import type { WritePermit } from '../../storage/LegacyWritePermit';
import { ensure, isFilledText, isSafeIntegerFrom } from '../checks';
import type { PreferencesTransport } from '../storage/createPreferencesTransport';
import type { PreferencesWriterGate } from '../storage/PreferencesWriterGate';
import { ENVELOPE, getNextRevision, type PreferencesData, type PreferencesEnvelope } from '../storage/records';
import type { StoredRecords } from '../storage/StoredRecords';

/**
 * `generation` has to match the gate's at each check, and `epoch` must be a safe integer from 1
 * up.
 */
export interface LegacyImportPermit extends WritePermit {
  protocolVersion: number;
  generation: number;
  transitionId: string;
}

interface LegacyImport<Result> {
  namespace: string;
  /** Of a name space that nobody has written to. */
  pristineRevision: number | undefined;
  transport: PreferencesTransport;
  records: StoredRecords;
  gate: PreferencesWriterGate;
  permit: LegacyImportPermit;
  target: {
    assertImportable(): void;
    readLegacy(id: PreferenceId): unknown;
    publish(envelope: PreferencesEnvelope): Result;
  };
}

/** Copies the keys of earlier versions into an envelope that is empty, or holds an earlier attempt of the same move. */
export async function importLegacyPreferences<Result>({
  namespace,
  pristineRevision,
  transport,
  records,
  gate,
  permit,
  target,
}: LegacyImport<Result>): Promise<Result> {
  const { transitionId, epoch: sourceEpoch, generation } = permit;
  // Asked before the wait for the gate, then before reading, writing and publishing, since the
  // permit may end or the generation change in between.
  const assertPermitted = () => {
    target.assertImportable();
    permit.assertActive();
    const isOwn = permit.protocolVersion === 1 && generation === gate.getGeneration();
    ensure(isOwn && isFilledText(transitionId) && isSafeIntegerFrom(1, sourceEpoch), 'INVALID_LEGACY_IMPORT_PERMIT');
  };

  // Has no await, so no other code of this page gets between the comparison and the write.
  const copy = () => {
    assertPermitted();
    const { envelope } = records.readEnvelope(generation);
    const { revision, legacySource, appliedJournals } = envelope;
    // The revision must still be the imported one. If the import wrote revision 1 and the envelope
    // is at 2 by now, somebody has used it since, and the check below reports a conflict.
    const isThisImport = isEqual(legacySource, { transitionId, sourceEpoch, importedRevision: revision });
    const isPristine =
      !legacySource &&
      revision === pristineRevision &&
      Object.keys(envelope.data).length + appliedJournals.length === 0;
    ensure(
      (isThisImport || isPristine) && records.listJournalNames().length === 0,
      'LEGACY_PREFERENCES_IMPORT_CONFLICT',
    );

    // Preferences without an old value are left out, not stored as undefined.
    const found = PREFERENCE_IDS.map((id) => [id, target.readLegacy(id)]).filter(([, value]) => value !== undefined);
    const data = records.withoutPasswords(Object.fromEntries(found) as PreferencesData);
    let wanted = envelope;
    // A repeat with equal data writes nothing and keeps its revision; with changed data it
    // replaces the earlier copy under the next one.
    if (!isThisImport || !isEqual(data, envelope.data)) {
      const importedRevision = getNextRevision(envelope);
      wanted = {
        ...envelope,
        formatVersion: 2,
        revision: importedRevision,
        data,
        legacySource: { transitionId, sourceEpoch, importedRevision },
      };
      assertPermitted();
      transport.write(ENVELOPE, wanted);
    }
    // Read back from the records, so that a lost or altered write stops the move while the old
    // keys are still in charge.
    const written = records.readEnvelope(generation).envelope;
    ensure(isEqual(written, wanted), 'LEGACY_PREFERENCES_VERIFICATION_FAILED');
    assertPermitted();
    return target.publish(written);
  };

  assertPermitted();
  return gate.run(namespace, 'write', () => records.inOrder(copy));
}
