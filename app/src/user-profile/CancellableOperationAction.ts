/*
 * Runs asynchronous profile operations that can be cancelled together. Each run puts its own abort
 * function into a shared set, and `isActive` is true for as long as it stays there.
 */
import { type AbortableRequest, createAbortableRequest } from '@pelora/async';
import { AsyncExecutableAction } from '@pelora/framework';

import type { ProfileContext } from './context';

type Operation<Parameters> = (parameters: Parameters, isActive: () => boolean) => Promise<void>;

/** Its runs may overlap, and a cancellation ends them all. An operation asks `isActive` before it has any effect. */
export class CancellableOperationAction<Parameters> extends AsyncExecutableAction<ProfileContext, Parameters> {
  private readonly pending = new Set<() => void>();

  constructor(
    context: ProfileContext,
    private readonly operation: Operation<Parameters>,
  ) {
    super(context);
  }

  protected run(parameters: Parameters): AbortableRequest<void> {
    const abort = () => {
      // Removal comes first, so `isActive` is already false when the request is aborted. A second
      // abort, or one after the end, finds nothing to delete and does nothing.
      if (this.pending.delete(abort)) request.abort();
    };
    // An operation that starts at once must already find itself active.
    this.pending.add(abort);
    const request = createAbortableRequest(() => this.operation(parameters, () => this.pending.has(abort)), 'Profile');
    return { promise: request.promise.finally(() => this.pending.delete(abort)), abort };
  }

  protected override onCancel(): void {
    for (const abort of this.pending) abort();
  }
}
