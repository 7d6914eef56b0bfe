import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Hears of each press of the mouse outside of all `references`. Those without an element don't count. */
export function useClickOutside(references: readonly RefObject<Element | null>[], handler: () => void): void {
  const onPress = useEffectEvent(({ target }: MouseEvent) => {
    if (!references.some(({ current }) => current?.contains(target as Node))) handler();
  });
  useEffect(() => {
    const listener = (event: MouseEvent) => onPress(event);
    document.addEventListener('mousedown', listener);
    return () => document.removeEventListener('mousedown', listener);
  }, []);
}
