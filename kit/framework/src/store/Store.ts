import { destroy, isAlive, type IAnyStateTreeNode } from 'mobx-state-tree';

import type { StorePublicApi } from '../contracts';
import { frameworkDebug } from './debug';
import { createSafeProxy } from './safeProxy';

type Factories<Products, Context> = { [Name in keyof Products]: (context: Context) => Products[Name] };
type Listed<Item> = readonly Item[] | Readonly<Record<string, Item>>;

type StoredAction = {
  execute(parameters: never, callbacks?: never): unknown;
  canExecute(parameters: never): boolean;
  cancel(): void;
};
type StoredReaction = { start(): void; stop(): void };

/**
 * Write the members in this order: what a factory receives is told from the members above it.
 */
export type StoreOptions<Instance, Dependencies, Strategies, Guards, Services, Actions, State> = {
  /** Handed unchanged to every factory; by convention records of functions such as `coreApi` and `serverApi`. */
  dependencies?: Dependencies;
  strategies?: Factories<Strategies, { dependencies: Dependencies }>;
  guards?: Factories<Guards, { instance: Instance; dependencies: Dependencies }>;
  /**
   * `services` is the record being filled: a service finds those declared before it at once, and all others once the
   * store stands. So its type can't be told here, and each service says for itself which ones it expects.
   */
  services?: Factories<
    Services,
    { instance: Instance; dependencies: Dependencies; strategies: Strategies; guards: Guards; services: never }
  >;
  executableActionFactories: Factories<
    Actions,
    { instance: Instance; dependencies: Dependencies; services: Services; guards: Guards }
  >;
  /** Each reaction is started before the next one is made. */
  reactions: Listed<
    (context: {
      instance: Instance;
      dependencies: Dependencies;
      services: Services;
      guards: Guards;
      executableActions: Actions;
    }) => StoredReaction
  >;
  /** What screens may read and call: accessors named has… and get…, and commands. */
  instanceToPublicAPI: (instance: Instance) => State;
};

/**
 * Owns a model and all that works on it. The parts are made in the order of the options, each from those before it; at
 * the end reactions and services go in reverse order, and the model last. Screens see only the public API.
 */
export class Store<
  Instance extends IAnyStateTreeNode,
  Dependencies = undefined,
  Strategies = object,
  Guards = object,
  Services = object,
  Actions extends Record<keyof Actions, StoredAction> = object,
  State = unknown,
> {
  private readonly modelInstance: Instance;
  /** What the parts work on: they may outlive the model. */
  private modelInstanceProxy!: Instance;
  private readonly strategies = {} as Strategies;
  private readonly guards = {} as Guards;
  private readonly services = {} as Services;
  private readonly executableActions = {} as Actions;
  private readonly reactions: StoredReaction[] = [];
  private readonly dependencies: Dependencies;
  private isDestroyed = false;

  constructor(
    createModel: () => Instance,
    private readonly options: StoreOptions<Instance, Dependencies, Strategies, Guards, Services, Actions, State>,
  ) {
    this.dependencies = options.dependencies as Dependencies;
    this.modelInstance = createModel();
    this.destroyOnFailure(() => {
      this.modelInstanceProxy = createSafeProxy(this.modelInstance);
      this.initStrategies();
      this.initGuards();
      this.initServices();
      this.initExecutableActions();
      this.initReactions();
    });
  }

  /** Runs one step of a clean-up. A failure is logged, so that the next step runs too. */
  static runCleanup(step: () => void): void {
    try {
      step();
    } catch (error) {
      frameworkDebug('Не удалось освободить компонент Store: %O', error);
    }
  }

  getPublicAPI(): StorePublicApi<State, Actions> {
    return {
      state: this.destroyOnFailure(() => this.getPublicAPIInstance()),
      executableActions: this.executableActions,
      destroy: () => this.destroy(),
    };
  }

  getPublicAPIInstance(): State {
    return this.options.instanceToPublicAPI(this.modelInstance);
  }

  destroy(): void {
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    this.disposeReactions();
    this.disposeExecutableActions();
    this.disposeServices();
    Store.runCleanup(() => {
      if (isAlive(this.modelInstance)) destroy(this.modelInstance);
    });
  }

  destroyGuard(): void {
    if (this.isDestroyed) throw new Error('Store is destroyed');
  }

  wrapWithDestroyGuard<Parameters extends unknown[], Result>(
    run: (...parameters: Parameters) => Result,
  ): (...parameters: Parameters) => Result {
    return (...parameters) => {
      this.destroyGuard();
      return run(...parameters);
    };
  }

  /** A store that can't be finished must not leave half of its parts running. */
  private destroyOnFailure<Result>(step: () => Result): Result {
    try {
      return step();
    } catch (error) {
      this.destroy();
      throw error;
    }
  }

  private initStrategies(): void {
    const { dependencies } = this;
    makeInto(this.strategies, this.options.strategies ?? {}, { dependencies });
  }

  private initGuards(): void {
    const { modelInstanceProxy: instance, dependencies } = this;
    makeInto(this.guards, this.options.guards ?? {}, { instance, dependencies });
  }

  private initServices(): void {
    const { modelInstanceProxy: instance, dependencies, strategies, guards, services } = this;
    const context = { instance, dependencies, strategies, guards, services: services as never };
    makeInto(services, this.options.services ?? {}, context);
  }

  private initExecutableActions(): void {
    const { modelInstanceProxy: instance, dependencies, services, guards } = this;
    const context = { instance, dependencies, services, guards };
    makeInto(this.executableActions, this.options.executableActionFactories, context, (action) => {
      // Replaced on the action itself, so that the calls which it makes to itself are guarded too.
      action.canExecute = this.wrapWithDestroyGuard(action.canExecute.bind(action));
      action.execute = this.wrapWithDestroyGuard(action.execute.bind(action));
    });
  }

  private initReactions(): void {
    const { modelInstanceProxy: instance, dependencies, services, guards, executableActions } = this;
    for (const createReaction of Object.values(this.options.reactions)) {
      const reaction = createReaction({ instance, dependencies, services, guards, executableActions });
      this.reactions.push(reaction);
      reaction.start();
    }
  }

  private disposeReactions(): void {
    for (const reaction of this.reactions.splice(0).toReversed()) Store.runCleanup(() => reaction.stop());
  }

  private disposeExecutableActions(): void {
    for (const action of Object.values<StoredAction>(this.executableActions)) Store.runCleanup(() => action.cancel());
  }

  private disposeServices(): void {
    const services: { destroy?(): void }[] = Object.values(this.services as object);
    for (const service of services.toReversed()) Store.runCleanup(() => service.destroy?.());
  }
}

/** Makes the products in the order of their declaration. Each is in its place before the next one is made. */
function makeInto<Products, Context>(
  products: Products,
  factories: Partial<Factories<Products, Context>>,
  context: Context,
  onMade?: (product: Products[keyof Products]) => void,
): void {
  for (const name of Object.keys(factories) as (keyof Products)[]) {
    const product = factories[name]!(context);
    products[name] = product;
    onMade?.(product);
  }
}
