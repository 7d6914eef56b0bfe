/*
 * Holds at most one store in a MobX box, so whatever observes `get` or `require` reacts when the
 * store is set or closed. Setting needs an active application, while clearing and closing work at
 * any time. `replaceDestroy` puts a wrapper in place of a store's `destroy` that calls back before
 * the store's own code runs.
 */
import { observable, runInAction, type IObservableValue } from 'mobx';

/** Holds the store that a part of the page uses at the moment. */
export class StoreReference<Store extends object> {
  /**
   * Shallow, so that the box keeps the very object it was given: `clear` compares stores by
   * identity.
   */
  private readonly current: IObservableValue<Store | undefined> = observable.box(undefined, { deep: false });

  constructor(
    private readonly name: string,
    private readonly isActive: () => boolean,
  ) {}

  get(): Store | undefined {
    return this.current.get();
  }

  require(): Store {
    const store = this.get();
    if (!store) throw new Error(`${this.name} has not been created or its context is closed`);
    return store;
  }

  set(store: Store): void {
    if (!this.isActive()) throw new Error('Application SDK binding is closed');
    runInAction(() => this.current.set(store));
  }

  /** Leaves a store alone that came after `store`. */
  clear(store: Store): void {
    if (this.current.get() === store) this.close();
  }

  close(): void {
    runInAction(() => this.current.set(undefined));
  }
}

/** Gives `store` a `destroy` that works once and hears of it first. */
export function replaceDestroy(store: { destroy(): unknown }, onDestroy: () => void): () => unknown {
  const own = Object.getOwnPropertyDescriptor(store, 'destroy');
  // An inherited `destroy` has no own descriptor; it is shadowed by a new own property, which
  // needs an extensible object.
  const isReplaceable = own ? own.configurable || own.writable : Object.isExtensible(store);
  if (!isReplaceable) throw new Error('Store destroy cannot be bound: its descriptor does not allow replacement');

  const destroyStore = store.destroy;
  let result: { value: unknown } | undefined;
  const destroy = () => {
    if (!result) {
      // Filled in before the callback, so a nested `destroy` from there returns at once instead of
      // destroying twice.
      result = { value: undefined };
      onDestroy();
      result.value = destroyStore.call(store);
    }
    return result.value;
  };
  const { configurable = true, enumerable = false, writable = true } = own ?? {};
  Object.defineProperty(store, 'destroy', { value: destroy, configurable, enumerable, writable });
  return destroy;
}
