/*
 * Gives the connection commands one way to fail and one test for cancellation. A subclass supplies
 * `runCommand`, and `run` turns whatever that throws at once into a rejected request, so callers
 * meet a single kind of failure.
 */
import type { AbortableRequest } from '@pelora/async';
import { SingleFlightExecutableAction } from '@pelora/framework';

import type { ConnectionContext } from '../context';
import { hasIgnorableError, toUnabortable } from '../failures';

export abstract class ConnectionStateCommand<Parameters = void, Result = void> extends SingleFlightExecutableAction<
  ConnectionContext,
  Parameters,
  Result
> {
  protected run(parameters: Parameters): AbortableRequest<Result> {
    try {
      return this.runCommand(parameters);
    } catch (error) {
      return toUnabortable(Promise.reject(error));
    }
  }

  protected override hasCanceledError(error: unknown): boolean {
    return hasIgnorableError(error);
  }

  protected abstract runCommand(parameters: Parameters): AbortableRequest<Result>;
}

/** A command that only hands its work to a service. */
export class DelegatingCommand<Parameters, Result> extends ConnectionStateCommand<Parameters, Result> {
  constructor(
    context: ConnectionContext,
    protected readonly runCommand: (parameters: Parameters) => AbortableRequest<Result>,
  ) {
    // `runCommand` is assigned only after `super` returns, so the base constructor must not call
    // it.
    super(context);
  }
}

export class ConnectionStateSubscriptionCommand<Listener> extends ConnectionStateCommand<Listener, () => void> {
  constructor(
    context: ConnectionContext,
    readonly subscribe: (listener: Listener) => () => void,
  ) {
    super(context);
  }

  protected runCommand(listener: Listener): AbortableRequest<() => void> {
    const unsubscribe = this.subscribe(listener);
    // The listener is already attached here, so an abort has to detach it, with the same function
    // that a successful run hands out.
    return { promise: Promise.resolve(unsubscribe), abort: unsubscribe };
  }
}
