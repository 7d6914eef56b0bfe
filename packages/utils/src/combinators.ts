// Small functions to build functions from. None catches what the functions given to it throw.

type Fn<A, B> = (value: A) => B;

export const identityCombinator = <A>(value: A): A => value;

/**
 * The result of `f` is dropped and a promise from it isn't awaited; `tapThenCombinator` waits.
 */
export const tapCombinator =
  <A>(f: Fn<A, unknown>) =>
  (value: A): A => {
    f(value);
    return value;
  };

export const whenCombinator =
  <A, B>(predicate: Fn<A, unknown>, f: Fn<A, B>) =>
  (value: A): A | B =>
    predicate(value) ? f(value) : value;

export const whenElseCombinator =
  <A, B, C>(predicate: Fn<A, unknown>, f: Fn<A, B>, g: Fn<A, C>) =>
  (value: A): B | C =>
    predicate(value) ? f(value) : g(value);

export const unlessCombinator =
  <A, B>(predicate: Fn<A, unknown>, f: Fn<A, B>) =>
  (value: A): A | B =>
    predicate(value) ? value : f(value);

/**
 * `g` runs after any falsy result of `f`, so 0 and '' count as no answer too.
 */
export const altCombinator =
  <A, B, C>(f: Fn<A, B>, g: Fn<A, C>) =>
  (value: A): B | C =>
    f(value) || g(value);

/**
 * Every function gets the same value, in the order given; a throw keeps the later ones from
 * running.
 */
export const seqCombinator =
  <A>(...fs: Fn<A, unknown>[]) =>
  (value: A): void => {
    for (const f of fs) f(value);
  };

export const forkCombinator =
  <A, B, C, D>(join: (left: B, right: C) => D, f: Fn<A, B>, g: Fn<A, C>) =>
  (value: A): D =>
    join(f(value), g(value));

/**
 * Keeps the input beside the result for a later step: doubling 3 gives `{ val: 3, valFunc: 6 }`.
 */
export const combineCombinator =
  <A, B>(f: Fn<A, B>) =>
  (value: A): { val: A; valFunc: B } => ({ val: value, valFunc: f(value) });

export const combineThenCombinator =
  <A, B>(f: Fn<A, B>) =>
  async (value: A): Promise<{ val: A; valFunc: Awaited<B> }> => ({ val: value, valFunc: await f(value) });

export const thenResolve =
  <A, B>(f: Fn<A, B | PromiseLike<B>>) =>
  (promise: Promise<A>): Promise<B> =>
    promise.then(f);

/**
 * What `f` returns becomes the resolved value; to keep the failure it must throw again.
 */
export const catchResolve =
  <B>(f: Fn<unknown, B | PromiseLike<B>>) =>
  <A>(promise: Promise<A>): Promise<A | B> =>
    promise.catch(f);

export const finallyResolve =
  (f: () => void) =>
  <A>(promise: Promise<A>): Promise<A> =>
    promise.finally(f);

export const promiseResolve =
  <A, B>(f: Fn<A, B>) =>
  async (value: A): Promise<Awaited<B>> =>
    await f(value);

/**
 * `f` makes the reason; it isn't awaited, so a promise from it would itself be the reason.
 */
export const promiseReject =
  <A>(f: Fn<A, unknown>) =>
  async (value: A): Promise<never> => {
    throw f(value);
  };

export const identityPromiseResolve = <A>(value: A): Promise<Awaited<A>> => Promise.resolve(value);

export const identityPromiseReject = (reason: unknown): Promise<never> => Promise.reject(reason);

/**
 * Rejects with the value itself, not an Error: 0 tested for being above 0 gives the reason 0. The
 * predicate's answer isn't awaited, so a promise would pass as true.
 */
export const resolvePromiseFromPredicate =
  <A>(predicate: Fn<A, unknown>) =>
  async (value: A): Promise<A> => {
    if (predicate(value)) return value;
    throw value;
  };

export const tapThenCombinator =
  <A>(f: Fn<A, unknown>) =>
  async (value: A): Promise<A> => {
    await f(value);
    return value;
  };

/**
 * Tell the cases apart by `isError`: `error` may be `undefined` even after a failure.
 */
export type TapThenCatchResult<A> = { val: A; isError: false } | { val: A; error: unknown; isError: true };

export const tapThenCatchCombinator =
  <A>(f: Fn<A, unknown>) =>
  async (value: A): Promise<TapThenCatchResult<A>> => {
    try {
      // The `await` belongs inside the `try`: without it a rejection would pass the `catch` by.
      await f(value);
      return { val: value, isError: false };
    } catch (error) {
      return { val: value, error, isError: true };
    }
  };

/** `onError` also takes what `onValue` fails with. */
export const thenCatchCombinator =
  <A, B, C, D>(f: Fn<A, Promise<B>>, onValue: Fn<B, C | PromiseLike<C>>, onError: Fn<unknown, D | PromiseLike<D>>) =>
  (value: A): Promise<C | D> =>
    f(value).then(onValue).catch(onError);
