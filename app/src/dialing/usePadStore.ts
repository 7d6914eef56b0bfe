import { useLayoutEffect, useState } from 'react';

/** A store that lives while its pad is drawn, and is made anew for another source. None during the first render. */
export function usePadStore<Source, Store extends { destroy(): void }>(
  create: (source: Source) => Store,
  source: Source,
): Store | undefined {
  const [store, setStore] = useState<Store>();
  useLayoutEffect(() => {
    const made = create(source);
    // oxlint-disable-next-line react/set-state-in-effect -- made while rendering, it might never be ended
    setStore(made);
    return () => made.destroy();
  }, [create, source]);
  return store;
}
