import { PropsViewBuilder, usePropsView } from '@pelora/framework';
import { useMemo } from 'react';

import { createFeatureContexts, type InContext } from '../contexts/createFeatureContexts';
import { type ChatMessagesStore, createChatMessagesStore } from './createChatMessagesStore';
import type { MessagesDependencies } from './reactions';

class ChatFeedPresenter extends PropsViewBuilder<ChatMessagesStore> {
  createPropsView() {
    const { deleteMessage, sendVote, resetVote } = this.store.executableActions;
    return {
      ...this.store.state,
      hasAvailableResetVote: (pollId: string) => resetVote.canExecute({ pollId }),
      onDeleteMessage: (id: string) => deleteMessage.execute(id),
      onVote: (pollId: string, optionIndex: number) => sendVote.execute({ pollId, optionIndex }),
      onResetVote: (pollId: string) => resetVote.execute({ pollId }),
    };
  }
}

export type ChatFeedProps = ReturnType<ChatFeedPresenter['createPropsView']>;

const { Provider, withContext } = createFeatureContexts<ChatFeedProps>();
export const withChatMessages = withContext;

export function ChatMessagesProvider({ serverApi, coreApi, contextId, children }: MessagesDependencies & InContext) {
  const store = useMemo(() => createChatMessagesStore({ serverApi, coreApi }), [serverApi, coreApi]);
  return (
    <Provider contextId={contextId} value={usePropsView(ChatFeedPresenter, { store })}>
      {children}
    </Provider>
  );
}
