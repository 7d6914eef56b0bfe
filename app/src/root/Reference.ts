import { observable, runInAction } from 'mobx';

/** Stands for an object that is made later than those who ask for it. Observable. */
export class Reference<Value extends object> {
  private readonly box = observable.box<Value | undefined>(undefined, { deep: false });

  constructor(private readonly name: string) {}

  get = (): Value | undefined => this.box.get();

  require = (): Value => {
    const value = this.get();
    if (!value) throw new Error(`${this.name} has not been created`);
    return value;
  };

  set = (value: Value): void => runInAction(() => this.box.set(value));

  /** Does nothing once another value has taken the place. */
  clear = (value: Value): void =>
    runInAction(() => {
      if (this.get() === value) this.box.set(undefined);
    });
}

/** Puts a store into its reference. The copy that is returned ends it once, and empties the reference before that. */
export function register<Store extends { destroy(): unknown }>(reference: Reference<Store>, store: Store): Store {
  reference.set(store);
  let isDestroyed = false;
  return {
    ...store,
    destroy: () => {
      if (isDestroyed) return undefined;
      isDestroyed = true;
      reference.clear(store);
      return store.destroy();
    },
  };
}
