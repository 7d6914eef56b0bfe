import { observer } from 'mobx-react-lite';
import { type FunctionComponent, memo } from 'react';

/**
 * Which properties count when a parent draws a component again. Lists named in `arrays` are compared by their members,
 * in any order. Without `strictEqual` everything else counts; with it, only what it names, and lists only while `arrays`
 * is empty.
 */
export type PropsComparison<Props> = {
  arrays?: readonly (keyof Props & string)[];
  strictEqual?: readonly (keyof Props & string)[];
};

function hasSameMembers(old: unknown, next: unknown): boolean {
  if (!Array.isArray(old) || !Array.isArray(next)) return Object.is(old, next);
  const members = new Set<unknown>(next);
  return old.length === next.length && old.every((member) => members.has(member));
}

function resolveComparison<Props extends object>({ arrays = [], strictEqual = [] }: PropsComparison<Props>) {
  const isCompared = (name: keyof Props & string, old: unknown) => {
    if (strictEqual.length === 0) return true;
    return Array.isArray(old) ? arrays.length === 0 : strictEqual.includes(name);
  };
  return (old: Props, next: Props): boolean =>
    (Object.keys(next) as (keyof Props & string)[]).every((name) => {
      if (arrays.includes(name)) return hasSameMembers(old[name], next[name]);
      return !isCompared(name, old[name]) || Object.is(old[name], next[name]);
    });
}

/** A component that follows the stores it reads, and its parent only when its properties changed. */
export function observerMemo<Props extends object>(
  component: FunctionComponent<Props>,
  comparison: PropsComparison<Props> | ((old: Readonly<Props>, next: Readonly<Props>) => boolean),
) {
  return memo(observer(component), typeof comparison === 'function' ? comparison : resolveComparison(comparison));
}
