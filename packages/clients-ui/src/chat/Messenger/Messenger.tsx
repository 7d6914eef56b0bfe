import './Messenger.css';

import type { ReactNode, Ref } from 'react';

import { ScrollContent, type ScrollContentHandle } from '../../blocks/ScrollContent/ScrollContent';
import { createBlock } from '../../className';

export type MessageListProps = {
  /** `MessengerMessage` elements. */
  children?: ReactNode;
  ref?: Ref<ScrollContentHandle>;
};

const block = createBlock('messenger');

/** Holds a `MessageList` and, below it, a `MessageForm`. */
export function Messenger({ children }: { children?: ReactNode }) {
  return <div className={block()}>{children}</div>;
}

/** The messages, oldest first. Screen readers hear of new ones. */
export function MessageList({ children, ref }: MessageListProps) {
  return (
    <ScrollContent ref={ref} overflowXHidden>
      <div className={block.element('messages')} role="list" aria-live="polite">
        {children}
      </div>
    </ScrollContent>
  );
}
