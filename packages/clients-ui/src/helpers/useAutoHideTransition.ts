import { TimeoutRequester } from '@pelora/timeout-requester';
import { type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';

import { throttle } from './throttle';

export type AutoHideTransitionOptions = {
  /** Whether to show the content. Without it, it shows by itself and hides when the pointer rests and no key has led into it. */
  parentActive?: boolean;
  elRef?: RefObject<HTMLElement | null>;
  /** The property of `elRef` whose transition ends each showing and hiding. */
  transitionPropertyName?: string;
  /** Hears only of what happens without `parentActive`. */
  onChangeActive?: (active: boolean) => void;
  /** Hides and waits for transitions only while true. */
  enabled?: boolean;
};

const IDLE_DELAY = 3000;
const POINTER_INTERVAL = 100;

/** Whether content is shown, and whether it is still on its way: keep it in the page while either is true. */
export function useAutoHideTransition({
  parentActive,
  elRef,
  transitionPropertyName,
  onChangeActive,
  enabled = true,
}: AutoHideTransitionOptions) {
  const [state, setState] = useState({ active: false, animating: false });
  const isShown = useRef(false);
  const report = useEffectEvent((active: boolean) => onChangeActive?.(active));

  /** For when there has been no transition, say because the content was hidden again before it had moved. */
  const stopAnimating = useCallback(() => setState((current) => ({ ...current, animating: false })), []);

  useEffect(() => {
    if (!enabled || !elRef || !transitionPropertyName) return undefined;
    // On the document, since the element comes and goes with the content.
    const onEnd = ({ target, propertyName }: TransitionEvent) => {
      if (target === elRef.current && propertyName === transitionPropertyName) stopAnimating();
    };
    document.addEventListener('transitionend', onEnd, true);
    return () => document.removeEventListener('transitionend', onEnd, true);
  }, [enabled, elRef, transitionPropertyName, stopAnimating]);

  useEffect(() => {
    if (parentActive === undefined || parentActive === isShown.current) return;
    isShown.current = parentActive;
    setState({ active: parentActive, animating: true });
  }, [parentActive]);

  useEffect(() => {
    if (parentActive !== undefined) return undefined;
    const change = (active: boolean) => {
      isShown.current = active;
      setState({ active, animating: true });
      report(active);
    };
    change(true);
    if (!enabled) return undefined;

    const timer = new TimeoutRequester();
    const hideLater = () => timer.request(hide, IDLE_DELAY);
    const hide = () => {
      if (elRef?.current?.querySelector(':focus-visible')) hideLater();
      else change(false);
    };
    const showForAWhile = throttle(() => {
      if (!isShown.current) change(true);
      hideLater();
    }, POINTER_INTERVAL);
    const onPointer = () => {
      timer.cancelRequest();
      showForAWhile();
    };
    const onKey = ({ key }: KeyboardEvent) => {
      if (key === 'Tab') onPointer();
    };
    hideLater();
    document.addEventListener('keydown', onKey, true);
    window.addEventListener('pointermove', onPointer, { passive: true });
    document.addEventListener('mousedown', onPointer, { passive: true });
    return () => {
      timer.cancelRequest();
      showForAWhile.cancel();
      document.removeEventListener('keydown', onKey, true);
      window.removeEventListener('pointermove', onPointer);
      document.removeEventListener('mousedown', onPointer);
    };
  }, [enabled, parentActive, elRef]);

  return { ...state, stopAnimating };
}
