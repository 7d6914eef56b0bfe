/**
 * Calls `fn` only when its parameters differ from the last ones, and otherwise gives its last result again.
 * `isSameParams` is asked at the first call too, with `undefined` for the parameters that there weren't.
 */
export function createSkipDuplicatedCalls<Params, Result>(
  fn: (params: Params) => Result,
  isSameParams: (last: Params | undefined, next: Params) => boolean,
) {
  let lastParams: Params | undefined;
  let lastResult: Result | undefined;

  return {
    skipDuplicatedCalls(params: Params): Result | undefined {
      if (isSameParams(lastParams, params)) return lastResult;
      const result = fn(params);
      lastParams = params;
      lastResult = result;
      return result;
    },
    /** Takes `params` for the last ones without a call. */
    updateParams(params: Params): void {
      lastParams = params;
    },
  };
}
