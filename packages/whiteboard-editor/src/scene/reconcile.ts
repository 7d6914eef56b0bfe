import type { SceneElement } from './elements';

export const getLayer = ({ layer }: SceneElement): number =>
  typeof layer === 'number' && Number.isFinite(layer) ? layer : 0;

/** From the bottom of the stack to its top. */
export const sortByLayer = (elements: Iterable<SceneElement>): SceneElement[] =>
  [...elements].toSorted((a, b) => getLayer(a) - getLayer(b) || (a.id < b.id ? -1 : 1));

/** Looks at nothing but the two records, so every client decides alike. */
function beats(challenger: SceneElement, holder: SceneElement): boolean {
  if (challenger.version !== holder.version) return challenger.version > holder.version;
  return challenger !== holder && JSON.stringify(challenger) > JSON.stringify(holder);
}

/** Merges two scenes. Which is which, and how often one comes, makes no difference to the result. */
export function reconcileElements(local: readonly SceneElement[], remote: readonly SceneElement[]): SceneElement[] {
  const winners = new Map<string, SceneElement>();
  for (const element of [...local, ...remote]) {
    const holder = winners.get(element.id);
    if (!holder || beats(element, holder)) winners.set(element.id, element);
  }
  return sortByLayer(winners.values());
}
