import type { EventSource, Preventable, Unsubscribe } from './platform/events';

interface Listener {
  run(values: unknown[]): void;
}

/** The events of one object. A listener that throws stops neither the others nor the one who emits. */
export class Emitter<Events extends { [Name in keyof Events]: unknown[] }> implements EventSource<Events> {
  readonly #listeners = new Map<keyof Events, Set<Listener>>();

  on<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void): Unsubscribe {
    const entry: Listener = { run: (values) => listener(...(values as Events[Name])) };
    const entries = this.#listeners.get(name) ?? new Set();
    this.#listeners.set(name, entries.add(entry));
    return () => entries.delete(entry);
  }

  once<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void): Unsubscribe {
    const unsubscribe = this.on(name, (...values) => {
      unsubscribe();
      listener(...values);
    });
    return unsubscribe;
  }

  emit<Name extends keyof Events>(name: Name, ...values: Events[Name]): void {
    const listeners = [...(this.#listeners.get(name) ?? [])];
    for (const { run } of listeners) {
      try {
        run(values);
      } catch (error) {
        // Surfaces as an uncaught exception of the process, where the shell logs it.
        queueMicrotask(() => {
          throw error;
        });
      }
    }
  }

  hasListeners(name: keyof Events): boolean {
    return (this.#listeners.get(name)?.size ?? 0) > 0;
  }
}

/** Runs `emit` with a fresh request; true when a listener prevented it. */
export function isPrevented(emit: (request: Preventable) => void): boolean {
  let wasPrevented = false;
  emit({
    prevent: () => {
      wasPrevented = true;
    },
  });
  return wasPrevented;
}
