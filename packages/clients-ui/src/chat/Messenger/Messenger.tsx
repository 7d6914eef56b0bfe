import './Messenger.css';

import type { ReactNode } from 'react';

import { ScrollContent, type ScrollContentProps } from '../../blocks/ScrollContent/ScrollContent';
import { createBlock } from '../../className';

export type MessageListProps = Pick<ScrollContentProps, 'ref' | 'contentRef' | 'onScroll'> & {
  /** `MessengerMessage` elements. */
  children?: ReactNode;
  /** False for an owner that draws only the messages in view, and so has to tell of new ones itself. */
  isAnnounced?: boolean;
};

const block = createBlock('messenger');

/** Holds a `MessageList` and, below it, a `MessageForm`. */
export function Messenger({ children }: { children?: ReactNode }) {
  return <div className={block()}>{children}</div>;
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
