import { useStoreComposition } from '@pelora/framework';
import { useEffect, useMemo } from 'react';

import type { ChatAdapters } from '../availability/actions';
import { createChatAvailabilityStore } from '../availability/createChatAvailabilityStore';
import { ChatMessagesProvider } from '../messages/ChatMessagesProvider';
import { UnsentMessages } from '../messages/UnsentMessages';
import { ChatSettingsProvider } from '../moderation/ChatSettingsProvider';
import { ChatCompositionPresenter, type CompositionParts } from './ChatCompositionPresenter';
import { createChatFeatures } from './createChatFeatures';
import { createFeatureContexts, type InContext, type WithContextId } from './createFeatureContexts';

export type ChatFeatureProps = ReturnType<ChatCompositionPresenter['createPropsView']> &
  WithContextId & { features: ReturnType<ChatCompositionPresenter['createComposition']> };

const { Provider, withContext } = createFeatureContexts<ChatFeatureProps>();
export const withChatFeature = withContext;

function createParts({ serverApi, coreApi, contextId }: ChatAdapters & WithContextId) {
  const store = createChatAvailabilityStore({ serverApi, coreApi });
  const { hasActivated, setAvailable, setNotAvailable } = store.state;
  const unsentMessages = new UnsentMessages();
  return {
    store,
    unsentMessages,
    features: createChatFeatures({ serverApi, unsentMessages }, contextId),
    // oxlint-disable-next-line typescript/no-misused-spread -- all its members are its own
    innerCoreApi: { ...coreApi, hasAvailable: hasActivated, chatEnabled: setAvailable, chatDisabled: setNotAvailable },
  };
}

/** Holds the stores of one chat, for as long as its adapters stay the same. */
export function ChatFeatureProvider({
  serverApi,
  coreApi,
  contextId,
  isPollsEnabled = false,
  children,
}: ChatAdapters & InContext & { isPollsEnabled?: boolean }) {
  const { store, features, unsentMessages, innerCoreApi } = useMemo(
    () => createParts({ serverApi, coreApi, contextId }),
    [serverApi, coreApi, contextId],
  );
  useEffect(
    () => coreApi.onAvailableToStartChat({ onAvailable: unsentMessages.forget, onNotAvailable: unsentMessages.forget }),
    [coreApi, unsentMessages],
  );
  const { composition, propsView } = useStoreComposition(
    (parts: CompositionParts, hasPolls: boolean) => new ChatCompositionPresenter(parts, hasPolls),
    { store, features, dependencies: isPollsEnabled },
  );
  const value = useMemo(
    () => ({ ...propsView, contextId, features: composition }),
    [propsView, contextId, composition],
  );

  return (
    <Provider contextId={contextId} value={value}>
      <ChatMessagesProvider contextId={contextId} serverApi={serverApi} coreApi={innerCoreApi}>
        <ChatSettingsProvider contextId={contextId} serverApi={serverApi} coreApi={innerCoreApi}>
          {children}
        </ChatSettingsProvider>
      </ChatMessagesProvider>
    </Provider>
  );
}
