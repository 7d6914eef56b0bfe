/**
 * Chains functions of one argument, each taking the result of the one before; with none, the value
 * comes back unchanged. The overloads carry the types through up to five functions.
 */
type Fn<A, B> = (value: A) => B;

/** One function that applies the given ones from left to right. */
export function pipe<A>(): Fn<A, A>;
export function pipe<A, B>(f1: Fn<A, B>): Fn<A, B>;
export function pipe<A, B, C>(f1: Fn<A, B>, f2: Fn<B, C>): Fn<A, C>;
export function pipe<A, B, C, D>(f1: Fn<A, B>, f2: Fn<B, C>, f3: Fn<C, D>): Fn<A, D>;
export function pipe<A, B, C, D, E>(f1: Fn<A, B>, f2: Fn<B, C>, f3: Fn<C, D>, f4: Fn<D, E>): Fn<A, E>;
export function pipe<A, B, C, D, E, F>(f1: Fn<A, B>, f2: Fn<B, C>, f3: Fn<C, D>, f4: Fn<D, E>, f5: Fn<E, F>): Fn<A, F>;
export function pipe(...fs: Fn<unknown, unknown>[]): Fn<unknown, unknown> {
  // A promise is handed on as it is, not awaited.
  return (value) => fs.reduce((result, f) => f(result), value);
}
