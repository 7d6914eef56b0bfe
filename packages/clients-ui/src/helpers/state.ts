// One-line conveniences for the state of a component. Setters stay the same function from render to render.
import {
  type DependencyList,
  type EffectCallback,
  type RefObject,
  useCallback,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';

export function useBoolean(initial = false) {
  const [value, setValue] = useState(initial);
  const setTrue = useCallback(() => setValue(true), []);
  const setFalse = useCallback(() => setValue(false), []);
  return [value, setTrue, setFalse] as const;
}

/** `reset` goes back to `initial`. */
export function useToggle(initial = false) {
  const [value, setValue] = useState(initial);
  const toggle = useCallback(() => setValue((current) => !current), []);
  const reset = useCallback(() => setValue(initial), [initial]);
  return [value, toggle, setValue, reset] as const;
}

export function useTextValue() {
  const [text, setText] = useState('');
  const clear = useCallback(() => setText(''), []);
  return [text, setText, clear] as const;
}

/** A reference that is filled by the first render, and by later ones only while it is empty. */
export function useLazyRef<Value>(create: () => Value): RefObject<Value> {
  const reference = useRef<Value | undefined>(undefined);
  reference.current ??= create();
  return reference as RefObject<Value>;
}

/** An effect that passes over the first render. */
export function useUpdateEffect(effect: EffectCallback, dependencies: DependencyList): void {
  const isMounted = useRef(false);
  useEffect(() => {
    if (isMounted.current) return effect();
    isMounted.current = true;
    return undefined;
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- the caller names them
  }, dependencies);
}

export function useConditionalCallback(action: () => void, condition: unknown): () => void {
  return useCallback(() => {
    if (condition) action();
  }, [action, condition]);
}

export function useActiveTab<Id>(initial: Id) {
  const [activeTab, setActiveTab] = useState(initial);
  const hasActiveTab = useCallback((id: Id) => id === activeTab, [activeTab]);
  return { activeTab, setActiveTab: useCallback((id: Id) => setActiveTab(() => id), []), hasActiveTab };
}

/** Calls the callback of the last render when the component leaves the page. */
export function useUnmountCallback(callback: () => void): void {
  const latest = useEffectEvent(callback);
  useEffect(() => () => latest(), []);
}

/** `setFocus` moves the focus of the keyboard to the element that holds `elementRef`. */
export function useFocus<FocusedElement extends HTMLElement = HTMLElement>() {
  const elementRef = useRef<FocusedElement>(null);
  const setFocus = useCallback(() => elementRef.current?.focus(), []);
  return { elementRef, setFocus };
}
