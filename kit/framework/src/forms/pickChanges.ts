import { compareStructural } from 'mobx';

/** The values of `current` that differ from those of `before`. */
export const pickChanges = <State extends object>(current: State, before: Partial<State>): Partial<State> =>
  Object.fromEntries(
    Object.entries(current).filter(([name, value]) => !compareStructural(value, before[name as keyof State])),
  ) as Partial<State>;
