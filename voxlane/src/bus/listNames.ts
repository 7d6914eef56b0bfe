import type { EventName } from './eventSet';

type Complete<Events, Name> = [Exclude<EventName<Events>, Name>] extends [never]
  ? unknown
  : { missing: Exclude<EventName<Events>, Name> };

/** The names of `Events` in the given order. A forgotten one fails the type check. */
export function listNames<Events>() {
  return <const Names extends readonly EventName<Events>[]>(
    names: Names & Complete<Events, Names[number]>,
  ): readonly EventName<Events>[] => names;
}
