import { createContext, type ReactNode, type RefCallback, useCallback, useContext, useEffect, useMemo } from 'react';

import { VisibilityTracker, type VisibilityTrackerOptions } from './VisibilityTracker';

export type VisibilityProviderProps = VisibilityTrackerOptions & { children?: ReactNode };

const VisibilityContext = createContext<VisibilityTracker | undefined>(undefined);

/** Tells which rows of a long list are on the screen, so that its owner need care for those alone. */
export function VisibilityProvider({ children, onChangeVisibility, delay = 200 }: VisibilityProviderProps) {
  const tracker = useMemo(() => new VisibilityTracker({ onChangeVisibility, delay }), [onChangeVisibility, delay]);
  useEffect(() => () => tracker.destroy(), [tracker]);
  return <VisibilityContext value={tracker}>{children}</VisibilityContext>;
}

/** The `ref` of a row that the provider around it shall know as `key`. Without a provider it does nothing. */
export function useVisibilityRegister(key: string): RefCallback<Element> {
  const tracker = useContext(VisibilityContext);
  return useCallback(
    (element: Element | null) => (element ? tracker?.register(element, key) : undefined),
    [tracker, key],
  );
}
