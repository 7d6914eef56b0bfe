import { observable, runInAction } from 'mobx';

/** `key` tells two visits of one path apart. */
export type Location = { readonly pathname: string; readonly key: string };

const createLocation = (pathname: string): Location => ({ pathname, key: crypto.randomUUID() });

/** The locations that were visited. The browser's own history isn't used, and a path is never parsed as an address. */
export class MemoryHistory {
  private readonly list = observable.array([createLocation('/')], { deep: false });
  private readonly listeners = new Set<(location: Location) => void>();
  private index = 0;

  /** Observable, and never empty. */
  get entries(): readonly Location[] {
    return this.list;
  }

  get location(): Location {
    return this.list[this.index]!;
  }

  /** Drops the entries that lie ahead. */
  push(pathname: string): void {
    this.change(() => {
      this.index += 1;
      this.list.splice(this.index, this.list.length, createLocation(pathname));
    });
  }

  replace(location: Location): void {
    this.change(() => this.list.splice(this.index, 1, location));
  }

  /** Goes no further than to either end. */
  go(steps: number): void {
    this.change(() => {
      this.index = Math.min(Math.max(this.index + steps, 0), this.list.length - 1);
    });
  }

  goBack(): void {
    this.go(-1);
  }

  goForward(): void {
    this.go(1);
  }

  /** Returns to the first entry and forgets all others. */
  clear(): void {
    this.change(() => {
      this.index = 0;
      this.list.splice(1);
    });
  }

  /** Returns the end of the subscription. */
  listen(listener: (location: Location) => void): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  private change(apply: () => void): void {
    runInAction(() => {
      apply();
      for (const listener of this.listeners) listener(this.location);
    });
  }
}
