import './ChatPlaceholder.css';

import type { ReactNode } from 'react';

/** Stands in the middle of a panel that has no messages to show. */
export function ChatPlaceholder({ children }: { children?: ReactNode }) {
  return <div className="chat-placeholder">{children}</div>;
}
