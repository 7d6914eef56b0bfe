import { useLayoutEffect, useRef } from 'react';

/** In ms. */
export const TIME_TO_NOTICE = 1000;

/**
 * Tells whether the user has had time to notice what has come unasked. Enter, pressed before, was meant for what they were
 * typing. The time begins anew with another `subject`.
 */
export function useTimeToNotice(subject?: unknown): () => boolean {
  const shown = useRef<{ subject: unknown; since: number }>(undefined);
  useLayoutEffect(() => {
    shown.current = { subject, since: performance.now() };
  }, [subject]);
  return () => {
    const { current } = shown;
    return current !== undefined && current.subject === subject && performance.now() - current.since >= TIME_TO_NOTICE;
  };
}
