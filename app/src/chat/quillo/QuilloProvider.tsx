/*
 * Hands one Quillo store down the React tree and shows its unread count in a badge that follows
 * the store.
 */
import { observer } from 'mobx-react-lite';
import { createContext, type ReactNode, use } from 'react';

import { UnreadCountBadge } from '../panel/ChatUnreadBadge';
import type { QuilloStore } from './QuilloStore';

const QuilloContext = createContext<QuilloStore | undefined>(undefined);

export function QuilloProvider({ store, children }: { store: QuilloStore; children?: ReactNode }) {
  return <QuilloContext value={store}>{children}</QuilloContext>;
}

export function useQuillo(): QuilloStore {
  const store = use(QuilloContext);
  // The context's default is `undefined`, so a missing provider fails here instead of at the first
  // use of the store.
  if (!store) throw new Error('useQuillo must be used within QuilloProvider');
  return store;
}

export const QuilloUnreadBadge = observer(function QuilloUnreadBadge() {
  return <UnreadCountBadge count={useQuillo().getUnreadCount()} />;
});
