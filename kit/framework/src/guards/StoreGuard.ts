import type { StoreContext } from '../contracts';
import { keepSafely } from '../store/safeProxy';

/** A refusal names its reason by a code such as "PROFILE_NOT_FOUND". */
export type GuardResult = { allowed: true } | { allowed: false; reason: string };

export class GuardRejectedError extends Error {
  override readonly name = 'GuardRejectedError';

  constructor(readonly reason: string) {
    super(reason);
  }
}

/** Tells whether an operation is allowed, and why not. Guards combine by asking each other. */
export abstract class StoreGuard<Context extends StoreContext = StoreContext, Input = void> {
  protected readonly instance: Context['instance'];
  protected readonly dependencies: Context['dependencies'];

  constructor({ instance, dependencies }: Context) {
    this.instance = keepSafely(instance);
    this.dependencies = dependencies;
  }

  abstract check(input: Input): GuardResult;

  assert(input: Input): void {
    const result = this.check(input);
    if (!result.allowed) throw new GuardRejectedError(result.reason);
  }
}
