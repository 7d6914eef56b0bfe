import { type ReactNode, useState } from 'react';

import { ChatCoreApi, type ChatCoreOptions } from '../adapters/ChatCoreApi';
import { ChatServerApi } from '../adapters/ChatServerApi';
import type { BoundChatApi } from '../contracts';
import { QuilloProvider } from '../quillo/QuilloProvider';
import type { QuilloStore } from '../quillo/QuilloStore';
import { ChatFeatureProvider } from './ChatFeatureProvider';
import type { InContext } from './createFeatureContexts';

export type ChatContextValues = ChatCoreOptions & { serverApi: BoundChatApi };

type ChatContextsProps = Record<'session' | 'user' | 'stream', ChatContextValues> & {
  quilloStore: QuilloStore;
  children?: ReactNode;
};

/** Reads its values once. */
function ChatContext({ contextId, children, ...values }: ChatContextValues & InContext) {
  const [adapters] = useState(() => ({ coreApi: new ChatCoreApi(values), serverApi: new ChatServerApi(values) }));
  return (
    <ChatFeatureProvider {...adapters} contextId={contextId} isPollsEnabled>
      {children}
    </ChatFeatureProvider>
  );
}

/** Stands around the whole page: a chat runs and counts while its panel is closed. */
export function ChatContexts({ session, user, stream, quilloStore, children }: ChatContextsProps) {
  return (
    <ChatContext contextId="session-chat" {...session}>
      <ChatContext contextId="user-chat" {...user}>
        <ChatContext contextId="stream-chat" {...stream}>
          <QuilloProvider store={quilloStore}>{children}</QuilloProvider>
        </ChatContext>
      </ChatContext>
    </ChatContext>
  );
}
