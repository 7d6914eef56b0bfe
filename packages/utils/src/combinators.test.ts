/*
 * Runs the combinators in chains, synchronous and asynchronous, and checks where values and
 * failures come out.
 */
import { expect, test } from 'vitest';

import { functionUtils } from './index';

const { functions, objects } = functionUtils;

test('steps are joined to one function', () => {
  const describe = functions.pipe(
    functions.whenCombinator(
      (value: number) => value < 0,
      (value) => -value,
    ),
    functions.combineCombinator((value) => value * 2),
    functions.forkCombinator(
      (left: number, right: number) => `${left}/${right}`,
      ({ val }) => val,
      ({ valFunc }) => valFunc,
    ),
  );
  // -3 becomes 3, then the pair 3 and 6; 4 skips the negation and gives 4 and 8.
  expect([describe(-3), describe(4)]).toEqual(['3/6', '4/8']);
});

test('a failure is handed to the step that asks for it', async () => {
  const failure = new Error('no');
  const fail = functions.promiseReject(() => failure);
  expect(await functions.tapThenCatchCombinator(fail)(1)).toEqual({ val: 1, error: failure, isError: true });

  const describe = functions.thenCatchCombinator(
    functions.resolvePromiseFromPredicate((value: number) => value > 0),
    functions.unlessCombinator((value: number) => value < 10, fail),
    (reason) => ['failed', reason],
  );
  // 1 passes both predicates; 0 is rejected with itself by the first; 10 passes the first, and the
  // failure of the second step still reaches the last function.
  expect(await Promise.all([describe(1), describe(0), describe(10)])).toEqual([1, ['failed', 0], ['failed', failure]]);
});

test('two missing objects are equal by any property, a missing and a present one by none', () => {
  const hasSameId = objects.resolveEqualsByProperty('id');
  // The second pair differs although `id` is undefined on both sides: only one of the two objects
  // is there.
  expect([hasSameId()(null), hasSameId({ id: undefined })(), hasSameId({ id: 1 })({ id: 1 })]).toEqual([
    true,
    false,
    true,
  ]);
});
