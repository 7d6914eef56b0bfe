import { compareStructural } from 'mobx';

/** The values of `current` that differ from those of `before`, or of any such state if there are several. */
export const pickChanges = <State extends object>(current: State, ...before: Partial<State>[]): Partial<State> =>
  Object.fromEntries(
    Object.entries(current).filter(([name, value]) =>
      before.some((state) => !compareStructural(value, state[name as keyof State])),
    ),
  ) as Partial<State>;
