import type { StoreContext } from '../contracts';

/** The usual base of a store's strategies: it only keeps the store's dependencies. */
export class DependenciesHolder<Context extends StoreContext = StoreContext> {
  protected readonly dependencies: Context['dependencies'];

  constructor({ dependencies }: Context) {
    this.dependencies = dependencies;
  }
}
