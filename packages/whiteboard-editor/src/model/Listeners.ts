export class Listeners<Values extends unknown[]> {
  readonly #listeners = new Set<(...values: Values) => void>();

  /** Gives the function that takes the listener off again. */
  readonly add = (listener: (...values: Values) => void): (() => void) => {
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
    };
  };

  tell(...values: Values): void {
    for (const listener of this.#listeners) listener(...values);
  }
}
