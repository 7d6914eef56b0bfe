import type { DebugLogger } from '@pelora/features';

import type { StoreContext } from '../contracts';
import { OperationOwner } from '../operations/OperationOwner';
import { debugLoggerOf } from '../store/debug';
import { ReactionDisposers } from '../store/ReactionDisposers';
import { keepSafely } from '../store/safeProxy';

/** The part of a store that acts by itself: the store starts it when it is made, and stops it at the end. */
export abstract class StoreReaction<Context extends StoreContext = StoreContext> extends OperationOwner {
  protected readonly instance: Context['instance'];
  protected readonly dependencies: Context['dependencies'];
  protected readonly services: Context['services'];
  protected readonly guards: Context['guards'];
  protected readonly executableActions: Context['executableActions'];
  private readonly disposers = new ReactionDisposers();
  private stopGeneration = 0;
  private isRunning = false;

  constructor({ instance, dependencies, services = {}, guards = {}, executableActions }: Context) {
    super();
    this.instance = keepSafely(instance);
    this.dependencies = dependencies;
    this.services = services;
    this.guards = guards;
    this.executableActions = executableActions;
  }

  protected get debug(): DebugLogger {
    return debugLoggerOf(this);
  }

  /** Also restarts: it ends the work of an earlier start first. */
  start(): void {
    const generation = this.stopGeneration + 1;
    this.stop();
    // A disposer may have restarted or stopped the reaction itself; that later wish wins.
    if (this.stopGeneration !== generation) return;
    this.isRunning = true;
    const dispose = this.run();
    // What the run did at once may have led to a stop, which didn't know of this end yet.
    if (this.isRunning) this.addDisposer(dispose);
    else dispose();
  }

  stop(): void {
    this.stopGeneration += 1;
    this.isRunning = false;
    this.cancelOperations();
    this.disposeReaction();
  }

  /** Hands over the end of something that the reaction started. Returns a function that runs this one end now, once. */
  addDisposer(disposer: () => void): () => void {
    return this.disposers.addDisposer(disposer);
  }

  disposeReaction(): void {
    this.disposers.disposeReaction();
  }

  /** Begins the reaction's work and returns the end of it. */
  protected abstract run(): () => void;
}
