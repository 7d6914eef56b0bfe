import type { DebugLogger } from '@pelora/features';

import type { Callbacks, StoreContext } from '../contracts';
import { OperationOwner } from '../operations/OperationOwner';
import { debugLoggerOf } from '../store/debug';
import { keepSafely } from '../store/safeProxy';

/** What all executable actions share: the parts of the store that they work with, the validator and the hooks. */
export abstract class ActionBase<Context extends StoreContext, Parameters, Result> extends OperationOwner {
  protected readonly instance: Context['instance'];
  protected readonly dependencies: Context['dependencies'];
  protected readonly services: Context['services'];
  protected readonly guards: Context['guards'];
  /** Set it in `initValidator`. A subclass must not declare this field again: that would wipe what the hook has set. */
  protected validator?: { isValid(parameters: Parameters): boolean };

  constructor({ instance, dependencies, services = {}, guards = {} }: Context) {
    super();
    this.instance = keepSafely(instance);
    this.dependencies = dependencies;
    this.services = services;
    this.guards = guards;
    this.initValidator();
  }

  protected get debug(): DebugLogger {
    return debugLoggerOf(this);
  }

  canExecute(parameters: Parameters): boolean {
    return this.validator?.isValid(parameters) ?? true;
  }

  /** Runs once, in the constructor: before any state of a subclass exists. */
  protected initValidator(): void {}
  protected beforeRun(_parameters: Parameters): void {}
  protected handleSuccessAction(_result: Result): void {}
  protected handleErrorAction(_error: unknown): void {}
  protected handleErrorValidation(): void {}

  protected reportRefusal(callbacks: Callbacks<Result>): void {
    callbacks.onValidationError?.();
    this.handleErrorValidation();
  }

  protected reportSuccess(result: Result, callbacks: Callbacks<Result>): void {
    callbacks.onSuccess?.(result);
    this.handleSuccessAction(result);
  }

  /** A callback that throws doesn't keep the action from its own hook, which may have to end a progress mark. */
  protected reportError(error: unknown, callbacks: Callbacks<Result>): void {
    this.debug('error', error);
    try {
      callbacks.onError?.(error);
    } finally {
      this.handleErrorAction(error);
    }
  }
}
