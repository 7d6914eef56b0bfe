import { useMemo } from 'react';

import { useBoolean } from '../../helpers/state';
import { useDebouncedCallback } from '../../helpers/timedCallbacks';

const LINGER_MS = 1000;

/** True while pointer or focus are on an element, and for a moment after. `handlers` belong to the element. */
export function useLingeringHover() {
  const [hover, setHover, endHover] = useBoolean();
  const endHoverLater = useDebouncedCallback(endHover, LINGER_MS, [endHover]);
  return useMemo(() => {
    const start = () => {
      endHoverLater.cancel();
      setHover();
    };
    const end = () => endHoverLater();
    return { hover, setHover, handlers: { onMouseOver: start, onFocus: start, onMouseLeave: end, onBlur: end } };
  }, [hover, setHover, endHoverLater]);
}
