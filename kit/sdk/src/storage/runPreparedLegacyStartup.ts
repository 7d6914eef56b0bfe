import { throwErrors } from '@pelora/async';

import type { LegacyStoragePorts } from './legacyStoragePlatform';
import { LegacyWriter } from './LegacyWriter';
import type { WritePermit } from './LegacyWritePermit';
import { collectErrors } from './PendingWork';
import { ApplicationSdkStorageError } from './storageError';

export interface StartupContext {
  permit: WritePermit;
  /** Throws once the start has been given up. */
  assertOpen(): void;
}

export interface PreparedStartup<Result> {
  promise: Promise<Result>;
  abort(): void;
  /** Aborts what still runs, and resolves when nothing of it is left. */
  close(): Promise<void>;
}

/** Runs one change of the stored preferences that has to be over before anything else uses them. */
export function runPreparedLegacyStartup<Result>(
  ports: LegacyStoragePorts,
  step: (context: StartupContext) => Result,
): PreparedStartup<Result> {
  const ignore = () => undefined;
  const writer = new LegacyWriter(
    { resource: 'preferences', captureAndFreeze: ignore, flushFrozen: ignore, resume: ignore },
    ports,
  );
  let isAborted = false;
  let isCompleted = false;
  const assertOpen = () => {
    if (isAborted) throw new ApplicationSdkStorageError('LEGACY_TRANSITION_ABORTED');
  };

  async function runStep(): Promise<Result> {
    await Promise.resolve(); // whoever aborts at once aborts before anything is opened
    assertOpen();
    await writer.start();
    assertOpen();
    const result = writer.runSync((permit) => step({ permit, assertOpen }));
    isCompleted = true;
    return result;
  }

  async function run(): Promise<Result> {
    const outcome = await runStep().then(
      (value) => ({ value, errors: [] }),
      (error: unknown) => ({
        errors: [isAborted ? new ApplicationSdkStorageError('LEGACY_TRANSITION_ABORTED', error) : error],
      }),
    );
    const errors = [...outcome.errors, ...(await collectErrors([() => writer.close()]))];
    throwErrors(errors, 'Prepared legacy startup cleanup failed');
    return (outcome as { value: Result }).value;
  }

  const promise = run();
  function abort() {
    if (isCompleted || isAborted) return;
    isAborted = true;
    writer.close().catch(ignore); // `promise` tells
  }
  return {
    promise,
    abort,
    async close() {
      abort();
      await promise.catch(ignore);
      await writer.close();
    },
  };
}
