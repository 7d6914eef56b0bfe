import './ScrollContent.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, type Ref, type UIEvent, useEffect, useImperativeHandle, useRef, useState } from 'react';

import { createBlock } from '../../className';
import { throttle } from '../../helpers/throttle';
import { useTimedFlag } from '../../helpers/timedState';

export type ScrollContentHandle = {
  /** For a list that grows at its end. Does nothing while the user looks at what is further up. */
  scrollToBottom(): void;
};

export type ScrollContentProps = {
  children?: ReactNode;
  overflowXHidden?: boolean;
  /** Shows the scroll bar only when the user scrolls or points here. */
  isScrollbarAutoHidden?: boolean;
  onScroll?: (event: UIEvent<HTMLDivElement>) => void;
  /** Receives the scrolling element. */
  contentRef?: Ref<HTMLDivElement>;
  ref?: Ref<ScrollContentHandle>;
};

const WHEEL_INTERVAL = 400;
const SCROLLBAR_DELAY = 1000;

const block = createBlock('scroll-content');
const getModifiers = resolveGetBemMods<ScrollContentProps & { isScrollbarVisible: boolean }>({
  settings: ['overflowXHidden', 'isScrollbarAutoHidden', 'isScrollbarVisible'],
});

/** On a scaled display the position is fractional, and never quite reaches the end. */
const isAtBottom = ({ scrollHeight, scrollTop, clientHeight }: Element) => scrollHeight - scrollTop - clientHeight < 2;

/** Follows the end of the content until the wheel has left it, and again when it is back. */
function createEndFollower() {
  let isFollowing = true;
  // Once more at the end, since a wheel event comes before the scrolling that it causes.
  const onWheel = throttle((element: Element, isLast = false) => {
    isFollowing = isAtBottom(element);
    if (!isLast) onWheel(element, true);
  }, WHEEL_INTERVAL);
  const scrollToBottom = (element: Element) => {
    if (isFollowing) element.scrollTop = element.scrollHeight;
  };
  return { onWheel, scrollToBottom };
}

/** Everything that scrolls does so in one of these. It fills the height that its owner gives it. */
export function ScrollContent({
  children,
  overflowXHidden,
  isScrollbarAutoHidden,
  onScroll,
  contentRef,
  ref,
}: ScrollContentProps) {
  const elementRef = useRef<HTMLDivElement>(null);
  const [{ onWheel, scrollToBottom }] = useState(createEndFollower);
  const [isScrollbarVisible, showScrollbar] = useTimedFlag(false, SCROLLBAR_DELAY);
  const onPointer = isScrollbarAutoHidden ? showScrollbar : undefined;
  useEffect(() => onWheel.cancel, [onWheel]);
  useImperativeHandle(contentRef, () => elementRef.current!, []);
  useImperativeHandle(ref, () => ({ scrollToBottom: () => scrollToBottom(elementRef.current!) }), [scrollToBottom]);

  return (
    <div
      ref={elementRef}
      className={block(getModifiers({ overflowXHidden, isScrollbarAutoHidden, isScrollbarVisible }))}
      onWheel={({ currentTarget }) => onWheel(currentTarget)}
      onPointerEnter={onPointer}
      onPointerMove={onPointer}
      onScroll={(event) => {
        onPointer?.();
        onScroll?.(event);
      }}
    >
      {children}
    </div>
  );
}
