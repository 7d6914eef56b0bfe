/*
 * Checks how a staged run ends and which hooks hear of it. `Switcher` lets the input choose the
 * course of a run and logs it, so outcome and hook order can be compared together. The second test
 * holds runs back at a gate to make them overlap.
 */
import { deferred } from '@pelora/utils';
import { expect, test } from 'vitest';

import { createOperationCanceledError } from '../operations/operationCanceledError';
import { StagedOperationService, type OperationOutcome, type OperationStage } from './StagedOperationService';

/** Its stages do what the input says, and it writes down what the hooks hear. */
class Switcher extends StagedOperationService<object, string, string> {
  readonly log: string[] = [];
  /**
   * Already resolved, so runs pass freely unless a test puts a pending promise here before
   * starting them.
   */
  gate = Promise.resolve();

  protected async prepare(input: string) {
    await this.gate;
    // A cancel error is no failure: `onError` stays silent and the outcome remains "cancelled".
    if (input === 'cancelled in prepare') throw createOperationCanceledError();
    return input;
  }
  protected beforeApply(prepared: string) {
    return prepared === 'nothing to apply' ? undefined : prepared;
  }
  protected apply(value: string) {
    this.log.push(`apply ${value}`);
    if (value === 'broken') throw new Error(value);
  }
  protected override onError({ stage }: { stage: OperationStage }) {
    this.log.push(`error in ${stage}`);
  }
  protected override onFinally({ outcome }: { outcome: OperationOutcome<void> }) {
    this.log.push(`finally ${outcome.status}`);
  }
}

test.each([
  ['camera', 'success', ['apply camera', 'finally success']],
  ['nothing to apply', 'skipped', ['finally skipped']],
  ['cancelled in prepare', 'cancelled', ['finally cancelled']],
  ['broken', 'failed', ['apply broken', 'error in apply', 'finally failed']],
])('a staged run of "%s" ends as %s', async (input, status, log) => {
  const service = new Switcher({});
  expect(await service.runOperation(input)).toMatchObject({ status });
  expect(service.log).toEqual(log);
});

test('a newer run and the end of the service make the running one stale', async () => {
  const service = new Switcher({});
  const gate = deferred();
  service.gate = gate.promise;
  // Both start before the gate opens, so "old" is already stale when its `prepare` returns.
  const runs = [service.runOperation('old'), service.runOperation('new')];
  gate.resolve();
  expect(await Promise.all(runs)).toMatchObject([{ status: 'cancelled' }, { status: 'success' }]);

  const last = service.runOperation('last');
  service.destroy();
  expect(await last).toEqual({ status: 'cancelled' });
  // Emptied so that the last check proves a run on a destroyed service calls no hook, not even
  // `onFinally`.
  service.log.length = 0;
  expect(await service.runOperation('too late')).toEqual({ status: 'cancelled' });
  expect(service.log).toEqual([]);
});
