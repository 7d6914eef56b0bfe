import { types } from 'mobx-state-tree';

import type {
  autoSyncMachine,
  formSyncMachine,
  paginationSyncMachine,
  repeatedSyncMachine,
  syncMachine,
  SyncStatus,
} from './machines';
import { initialSnapshot, takeEvent } from './takeEvent';

type StatusMachine =
  | typeof syncMachine
  | typeof repeatedSyncMachine
  | typeof paginationSyncMachine
  | typeof formSyncMachine
  | typeof autoSyncMachine;

type StatusTable<Predicate extends string, Setter extends string, ErrorSetter extends string> = {
  /** The status in which each predicate is true. */
  predicates: Record<Predicate, SyncStatus>;
  /** The event that each setter sends. */
  setters: Record<Setter, string>;
  /** Setters that take an error along. */
  errorSetters: Record<ErrorSetter, string>;
};

/** A tree model that shows where a machine stands, and moves it only through named actions. */
export function createStatusModel<Predicate extends string, Setter extends string, ErrorSetter extends string>(
  machine: StatusMachine,
  { predicates, setters, errorSetters }: StatusTable<Predicate, Setter, ErrorSetter>,
) {
  // Snapshots never change, so all instances begin with the same one.
  const initialState = initialSnapshot(machine);
  return types
    .model()
    .volatile(() => ({ state: initialState }))
    .views((self) => ({
      get error(): unknown {
        return self.state.context.error;
      },
    }))
    .views((self) => {
      const views = {} as Readonly<Record<Predicate, boolean>>;
      for (const [name, status] of Object.entries(predicates))
        Object.defineProperty(views, name, {
          get: () => self.state.value === status,
          enumerable: true,
          configurable: true,
        });
      return views;
    })
    .actions((self) => {
      const send = (type: string) => (error?: unknown) => {
        self.state = takeEvent(machine, self.state, { type, error });
      };
      const actions = Object.entries<string>({ ...setters, ...errorSetters }).map(([name, type]) => [name, send(type)]);
      return Object.fromEntries(actions) as Record<Setter, () => void> & Record<ErrorSetter, (error?: unknown) => void>;
    });
}
