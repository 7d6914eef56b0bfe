import './Messenger.css';

import type { FocusEvent, MouseEvent, ReactNode } from 'react';

import { ScrollContent, type ScrollContentProps } from '../../blocks/ScrollContent/ScrollContent';
import { createBlock } from '../../className';
import { keepWriting } from '../../clicks';

export type MessageListProps = Pick<ScrollContentProps, 'ref' | 'contentRef' | 'onScroll'> & {
  /** `MessengerMessage` elements. */
  children?: ReactNode;
  /** False for an owner that draws only the messages in view, and so has to tell of new ones itself. */
  isAnnounced?: boolean;
};

const block = createBlock('messenger');

/** Also in the menus of the form, whose presses React hands up. */
const keepWritingAtControls = (event: MouseEvent) => {
  if (event.target instanceof Element && event.target.closest('button, a, label')) keepWriting(event);
};

/** All the same, a tick takes the focus when its label is clicked, and a menu when its edge or scroll bar is pressed. */
const goOnWriting = ({ target, relatedTarget: previous }: FocusEvent) => {
  const wasWriting = previous instanceof HTMLElement && previous.matches(':read-write');
  if (wasWriting && target.matches(':hover:not(:read-write, :focus-visible)')) previous.focus({ preventScroll: true });
};

/** Holds a `MessageList` and, below it, a `MessageForm`. */
export function Messenger({ children }: { children?: ReactNode }) {
  return (
    <div className={block()} onMouseDown={keepWritingAtControls} onFocus={goOnWriting}>
      {children}
    </div>
  );
}

/** The messages, oldest first. Screen readers hear of new ones. */
export function MessageList({ children, isAnnounced = true, ...scrolling }: MessageListProps) {
  return (
    <ScrollContent {...scrolling} overflowXHidden>
      <div className={block.element('messages')} role="list" aria-live={isAnnounced ? 'polite' : undefined}>
        {children}
      </div>
    </ScrollContent>
  );
}
