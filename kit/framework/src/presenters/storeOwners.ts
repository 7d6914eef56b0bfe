/** A store, or several that one screen works with and that end together. */
export type OwnedStore = { destroy(): void };

const ownerCounts = new WeakMap<OwnedStore, number>();

/**
 * Takes part in owning a store; the last owner that leaves destroys it. So a presenter which is replaced because another
 * of its inputs changed leaves the store to its successor.
 */
export function ownStore(store: OwnedStore): () => void {
  ownerCounts.set(store, (ownerCounts.get(store) ?? 0) + 1);
  let isOwner = true;
  return () => {
    if (!isOwner) return;
    isOwner = false;
    const left = (ownerCounts.get(store) ?? 1) - 1;
    ownerCounts.set(store, left);
    if (left === 0) store.destroy();
  };
}
