/*
 * Builds an SDK for tests on top of a storage owner that lives in memory. Reads and writes go to
 * one map, and the steps named in `Step` leave a line in a shared log before they may fail. A test
 * steers the outcome by adding step names to `fail`, and checks the order of events in `log`.
 */
import type { ApplicationSdkHost, PreferencesOwner } from './configuration';
import { createApplicationSdk } from './createApplicationSdk';

type Step = 'start' | 'captureAndFreeze' | 'journalSync' | 'flush' | 'resume' | 'close';

/** An application whose storage writes down in `log` what is asked of it, and fails where `fail` says so. */
export function createRecordingApplication(host: Partial<ApplicationSdkHost> = {}) {
  const log: string[] = [];
  const fail = new Set<Step>();
  const values = new Map<string, unknown>();
  const bound = new Map<string, () => unknown>();
  const record = (step: Step) => () => {
    // Logged before the check, so a step that fails still shows in the order of events.
    log.push(`storage: ${step}`);
    if (fail.has(step)) throw new Error(`${step} failed`);
  };
  let phase = 'ready';
  const owner = {
    // The async wrapper turns a throw from `record` into a rejection; the steps without it throw
    // at once.
    start: async () => record('start')(),
    captureAndFreeze: record('captureAndFreeze'),
    journalSync: record('journalSync'),
    flush: async () => record('flush')(),
    resume: record('resume'),
    close: () => {
      // Set first, so that the phase reads `closed` even when the close is told to fail.
      phase = 'closed';
      record('close')();
    },
    facade: {
      read: (id: string) => values.get(id),
      readLegacy: (id: string) => values.get(id),
      write: (id: string, value: unknown) => {
        values.set(id, value);
        log.push(`storage: write ${id}`);
      },
      bindSnapshot: (id: string, read: () => unknown) => {
        bound.set(id, read);
        log.push(`storage: bind ${id}`);
        return () => log.push(`storage: unbind ${id}`);
      },
      flush: async () => {},
      hasUnsavedChanges: false,
      get state() {
        return { phase };
      },
    },
  } as unknown as PreferencesOwner;
  const sdk = createApplicationSdk(
    { applicationId: 'test', variant: 'desktop', storage: { namespace: 'test' } },
    { createStorageOwner: () => owner, subscribeShutdown: () => {}, ...host },
  );
  return { sdk, log, fail, values, readBound: (id: string) => bound.get(id)?.() };
}
