import { PropsViewBuilder, usePropsView } from '@pelora/framework';
import { useMemo } from 'react';

import { createFeatureContexts, type InContext } from '../contexts/createFeatureContexts';
import { type ChatSettingsStore, createChatSettingsStore, type SettingsDependencies } from './createChatSettingsStore';

class ChatSettingsPresenter extends PropsViewBuilder<ChatSettingsStore> {
  createPropsView() {
    const { enableChat, disableChat, clearChat } = this.store.executableActions;
    return {
      ...this.store.state,
      onEnableChat: () => enableChat.execute(),
      onDisableChat: () => disableChat.execute(),
      onClearChat: () => clearChat.execute(),
    };
  }
}

export type ChatSettingsProps = ReturnType<ChatSettingsPresenter['createPropsView']>;

const { Provider, withContext } = createFeatureContexts<ChatSettingsProps>();
export const withChatSettings = withContext;

export function ChatSettingsProvider({ serverApi, coreApi, contextId, children }: SettingsDependencies & InContext) {
  const store = useMemo(() => createChatSettingsStore({ serverApi, coreApi }), [serverApi, coreApi]);
  return (
    <Provider contextId={contextId} value={usePropsView(ChatSettingsPresenter, { store })}>
      {children}
    </Provider>
  );
}
