import { useStoreComposition } from '@pelora/framework';
import { useEffect, useMemo } from 'react';

import type { ChatAdapters } from '../availability/actions';
import { createChatAvailabilityStore } from '../availability/createChatAvailabilityStore';
import { createChatMessageFormStore } from '../form/createChatMessageFormStore';
import { ChatMessagesProvider } from '../messages/ChatMessagesProvider';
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
  const messageForm = createChatMessageFormStore({ serverApi });
  return {
    store,
    messageForm,
    features: createChatFeatures(messageForm, contextId),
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
  const { store, features, messageForm, innerCoreApi } = useMemo(
    () => createParts({ serverApi, coreApi, contextId }),
    [serverApi, coreApi, contextId],
  );
  useEffect(() => {
    // A lost call that comes back finds what was being written. It is meant for this conference, and from this user.
    let place: string | undefined;
    const stop = coreApi.onAvailableToStartChat({
      onAvailable(conference) {
        const entered = coreApi.getPlace(conference);
        if (entered !== place) messageForm.state.forgetAll();
        place = entered;
      },
    });
    return () => {
      stop();
      messageForm.destroy();
    };
  }, [coreApi, messageForm]);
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
