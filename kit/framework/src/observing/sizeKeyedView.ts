import { autorun, computed, type IComputedValue } from 'mobx';

type Entry<Collection, Value> = {
  collection: Collection;
  size: number;
  value: IComputedValue<Value>;
  release: () => void;
};

/**
 * Memoises a view that takes a collection: `compute` runs again when something that it read changes, when the
 * collection has another size, or for another collection. Only the last collection is remembered.
 */
export function createSizeKeyedView<Collection extends object, Value>(compute: (collection: Collection) => Value) {
  let entry: Entry<Collection, Value> | undefined;
  return (collection: Collection): Value => {
    const size = sizeOf(collection);
    if (entry?.collection !== collection || entry.size !== size) {
      entry?.release();
      const value = computed(() => compute(collection));
      // An observer of its own keeps the value cached between reads, and can be taken away again. The library's
      // "keepAlive" can't: a list that grows would gather one forgotten value for each size it ever had.
      entry = { collection, size, value, release: autorun(() => void value.get(), { onError: () => {} }) };
    }
    return entry.value.get();
  };
}

function sizeOf(collection: object): number {
  if ('size' in collection && typeof collection.size === 'number') return collection.size;
  if ('length' in collection && typeof collection.length === 'number') return collection.length;
  return Object.keys(collection).length;
}
