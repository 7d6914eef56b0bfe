import { types } from 'mobx-state-tree';

type PredicateName<Status extends string> = Status extends `${string}:${infer Name}`
  ? `is${Capitalize<Name>}`
  : `is${Capitalize<Status>}`;

type Predicates<Status extends string> = { [Value in Status as PredicateName<Value>]: () => boolean };

/** A `state` out of `statuses`, with one predicate for each: "call:inRoom" gives `isInRoom()`. */
export function createStateModel<Status extends string>(name: string, statuses: readonly Status[], initial: Status) {
  return types
    .model(`${name}Model`, { state: types.optional(types.enumeration<string>(name, [...statuses]), initial) })
    .views((self) => {
      const predicates = statuses.map((status) => [toPredicateName(status), () => self.state === status]);
      return Object.fromEntries(predicates) as Predicates<Status>;
    });
}

/** The mirror of one machine of the connector: its state, and a context that is only ever replaced whole. */
export function createStatusModel<Status extends string, Context extends object>(
  name: string,
  statuses: readonly Status[],
  initial: Status,
  clean: (context: Partial<Context>) => Partial<Context> = (context) => context,
) {
  // Not `types.frozen`: in development that freezes all it can reach, and a context may lead to a live socket or track.
  const context = types.custom<Partial<Context>, Partial<Context>>({
    name: `${name}Context`,
    fromSnapshot: clean,
    toSnapshot: (value) => value,
    isTargetType: () => false,
    getValidationMessage: (value) => (typeof value === 'object' && value !== null ? '' : 'a context is a record'),
  });
  return createStateModel(name, statuses, initial)
    .props({ context: types.optional(context, () => ({})) })
    .views((self) => ({
      get snapshot(): { state: Status; context: Partial<Context> } {
        return { state: self.state as Status, context: self.context };
      },
    }));
}

function toPredicateName(status: string): string {
  const name = status.slice(status.indexOf(':') + 1);
  return `is${name.charAt(0).toUpperCase()}${name.slice(1)}`;
}
