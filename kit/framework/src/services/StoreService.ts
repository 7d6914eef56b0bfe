import type { StoreContext } from '../contracts';
import { OperationOwner } from '../operations/OperationOwner';
import { keepSafely } from '../store/safeProxy';

/** Holds work of a store that outlives a single action: a connection, a player, a registry. */
export abstract class StoreService<Context extends StoreContext = StoreContext> extends OperationOwner {
  protected readonly instance: Context['instance'];
  protected readonly dependencies: Context['dependencies'];
  protected readonly strategies: Context['strategies'];
  protected readonly guards: Context['guards'];
  /** The store's services. Those declared after this one are there once the store stands. */
  protected readonly services: Context['services'];
  private serviceDestroyed = false;

  constructor({ instance, dependencies, strategies = {}, guards = {}, services = {} }: Context) {
    super();
    this.instance = keepSafely(instance);
    this.dependencies = dependencies;
    this.strategies = strategies;
    this.guards = guards;
    this.services = services;
  }

  get isServiceDestroyed(): boolean {
    return this.serviceDestroyed;
  }

  destroy(): void {
    if (this.serviceDestroyed) return;
    this.serviceDestroyed = true;
    this.cancelOperations();
    this.onDispose();
  }

  /** For subclasses: releases what the service holds. */
  dispose(): void {}

  protected onDispose(): void {
    this.dispose();
  }
}
