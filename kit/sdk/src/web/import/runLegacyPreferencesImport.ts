/*
 * Opens the name space for a transfer under the transition coordinator, then opens it a second
 * time to read back the snapshot that the promise gives. Ports, engines and platforms register
 * their cleanups as they are created, and these run whether the move succeeds or fails. Errors
 * from the move, the cleanups and an abort are gathered and thrown together. An abort sets a flag
 * that is checked between steps, and also stops the transition and the engine opened last.
 */
import { throwErrors, type AbortableRequest } from '@pelora/async';

import { collectErrors } from '../../application/facade/collectErrors';
import { APPLICATION_VARIANTS, type ApplicationVariant } from '../../contracts/variants';
import type { LegacyStoragePorts } from '../../storage/legacyStoragePlatform';
import { ensure } from '../checks';
import { PreferencesEngine, type PreferencesSnapshot } from '../storage/PreferencesEngine';
import type { StoragePlatform } from '../storage/storagePlatform';
import { LegacyTransitionCoordinator, type TransferPermit } from './LegacyTransitionCoordinator';

interface ImportOptions {
  namespace: string;
  variant: ApplicationVariant;
  /** They have to come with a coverage. */
  createLegacyPorts(): LegacyStoragePorts;
  createPlatform(): StoragePlatform;
}

/** Moves the preferences of earlier versions into the name space, once, and gives what that holds afterwards. */
export function runLegacyPreferencesImport({
  namespace,
  variant,
  createLegacyPorts,
  createPlatform,
}: ImportOptions): AbortableRequest<PreferencesSnapshot> {
  let isAborted = false;
  let abortMove: (() => void) | undefined;
  let current: PreferencesEngine | undefined;
  const abortErrors: unknown[] = [];
  /** Newest first. */
  const cleanups: (() => void)[] = [];
  const assertWanted = () => ensure(!isAborted, 'LEGACY_TRANSITION_ABORTED');

  function openNamespace(): PreferencesEngine {
    assertWanted();
    const platform = createPlatform();
    const engine = new PreferencesEngine(variant, namespace, platform);
    // Both go to the front in this order, so the engine closes before the preferences of the
    // platform it works on are disposed of.
    cleanups.unshift(
      () => engine.close(),
      () => platform.preferences.dispose(),
    );
    current = engine;
    return engine;
  }

  async function transfer({ transitionId, epoch, onLost, own, assertActive }: TransferPermit): Promise<void> {
    const engine = openNamespace();
    await engine.startExclusive();
    // Handing the close to the permit adds to the cleanup registered in openNamespace and to
    // abort, so close() may run more than once on this engine.
    own(() => engine.close());
    const generation = engine.gate.getGeneration();
    await engine.importPreparedLegacy({ protocolVersion: 1, generation, transitionId, epoch, onLost, assertActive });
  }

  async function moveAndVerify(): Promise<PreferencesSnapshot> {
    assertWanted();
    ensure(APPLICATION_VARIANTS.includes(variant), 'UNSUPPORTED_STORAGE_VARIANT');
    const ports = createLegacyPorts();
    cleanups.unshift(() => ports.dispose());
    const move = new LegacyTransitionCoordinator(ports).transition({
      resource: 'preferences',
      targetNamespace: namespace,
      transfer,
    });
    abortMove = move.abort;
    await move.promise;
    // A new engine, started normally, reads the result, not the one that ran exclusively for the
    // transfer.
    const engine = openNamespace();
    await engine.start();
    // An abort may have come while the engine was starting; its snapshot must not count as a
    // success then.
    assertWanted();
    return engine.readSnapshot();
  }

  async function run(): Promise<PreferencesSnapshot> {
    await Promise.resolve(); // whoever aborts at once aborts before anything is opened
    const errors: unknown[] = [];
    // The handler yields undefined, so a failed move still reaches the cleanups below before
    // anything is thrown.
    const snapshot = await moveAndVerify().catch((error: unknown) => void errors.push(error));
    throwErrors(
      [...errors, ...collectErrors(cleanups), ...abortErrors],
      'Failed to finish prepared legacy preferences import',
    );
    ensure(snapshot, 'LEGACY_IMPORT_INCOMPLETE');
    return snapshot;
  }

  return {
    promise: run(),
    abort() {
      isAborted = true;
      abortErrors.push(...collectErrors([() => abortMove?.(), () => current?.close()]));
    },
  };
}
