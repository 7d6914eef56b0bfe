import { type FloatingContext, FloatingFocusManager } from '@floating-ui/react';
import { type MouseEvent, type ReactElement, type RefObject, useRef, useState } from 'react';

import { isByMouse } from '../clicks';

/** Remembers how a menu was opened. `onClickCapture` goes to the anchor wrapper. */
export function useOpenedByKeyboard(isOpen: boolean) {
  const isOpenedByKeyboard = useRef(false);
  const onClickCapture = (event: MouseEvent) => {
    isOpenedByKeyboard.current = !isOpen && !isByMouse(event.nativeEvent);
  };
  return { isOpenedByKeyboard, onClickCapture };
}

type KeyboardFocusProps = {
  context: FloatingContext;
  isOpenedByKeyboard: RefObject<boolean>;
  /** Whether the panel closes when the focus leaves it. */
  canClose: boolean;
  children: ReactElement;
};

/**
 * Takes the focus into a panel that was opened by key, since the panel is far away from its anchor in the tab order, and
 * gives it back at the end, also when Tab leads out of the panel. A menu that opens by mouse or by itself leaves the focus alone.
 */
export function KeyboardFocus({ context, isOpenedByKeyboard, canClose, children }: KeyboardFocusProps) {
  const [isNeeded] = useState(() => isOpenedByKeyboard.current);
  const returnToAnchor = () => {
    const { domReference } = context.elements;
    if (domReference instanceof HTMLElement) domReference.querySelector('button')?.focus();
  };
  // The attribute tells the manager that whoever comes here hasn't left yet.
  const edge = isNeeded && <span data-floating-ui-focus-guard="" tabIndex={0} onFocus={returnToAnchor} />;
  return (
    <>
      {edge}
      <FloatingFocusManager context={context} modal={false} closeOnFocusOut={canClose} disabled={!isNeeded}>
        {children}
      </FloatingFocusManager>
      {edge}
    </>
  );
}
