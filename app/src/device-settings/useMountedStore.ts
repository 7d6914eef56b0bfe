import { useLayoutEffect, useState } from 'react';

/**
 * For a store that opens a device as soon as it is made. That must not happen while React draws: it may throw that
 * drawing away, and nobody would close the device. The store's presenter ends it.
 */
export function useMountedStore<Store>(create: () => Store): Store | undefined {
  const [store, setStore] = useState<Store>();
  // oxlint-disable-next-line react/set-state-in-effect -- the store can't be had while drawing
  useLayoutEffect(() => setStore(create()), [create]);
  return store;
}
