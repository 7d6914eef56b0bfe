import { createContext, type ReactNode, useContext, useMemo } from 'react';

import type { StoreMap } from './storeMap';

export const StoresContext = createContext<Partial<StoreMap>>({});

/** Offers `stores` to the views inside, laid over those of the provider around it. */
export function StoresProvider({ stores, children }: { stores: Partial<StoreMap>; children?: ReactNode }) {
  const outer = useContext(StoresContext);
  const merged = useMemo(() => ({ ...outer, ...stores }), [outer, stores]);
  return <StoresContext value={merged}>{children}</StoresContext>;
}
