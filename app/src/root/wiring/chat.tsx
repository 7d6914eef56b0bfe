/*
 * Wires chat into the program as three parallel contexts, user, session and stream, with the
 * Quillo store beside them. The services come first: each context gets its own chat service and a
 * test of whether a chat may start. The providers then merge these with the connection, profile
 * and navigation getters of the same context, and badges and panels pick a context by its id
 * alone. The stream context has no connection of its own, so it talks to the settings server and
 * borrows the name and server URL from the user connection.
 */
import type { ComponentType, PropsWithChildren } from 'react';

import {
  bindQuilloLogin,
  bindQuilloRoute,
  type BoundChatApi,
  CHAT_REQUEST_TIMEOUT_MS,
  type ChatContextId,
  ChatContexts,
  type ChatContextValues,
  type ChatFeature,
  ChatNotificationsAdapter,
  ChatPanel,
  ChatService,
  ChatUnreadCounter,
  QuilloStore,
  QuilloUnreadBadge,
} from '../../chat';
import { createLateView, resolveHasAvailableToStartChat } from '../../shared';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    userChatFeature: ChatFeature;
    sessionChatFeature: ChatFeature;
    streamChatFeature: ChatFeature;
    quilloStore: QuilloStore;
  }
}

type Features = 'userChatFeature' | 'sessionChatFeature' | 'streamChatFeature';
type Sources =
  | 'userConnectionStateStore'
  | 'sessionConnectionStateStore'
  | 'getActiveStreamNumber'
  | 'userServerApi'
  | 'sessionServerApi'
  | 'settingsServerApi';

export function createChatServices(
  parts: Needs<
    | Sources
    | 'hasAnyAuthForUserServer'
    | 'hasReserveAuthForSessionServer'
    | 'hasAvailableRegularAuth'
    | 'hasActiveStream'
  >,
): Needs<Features> {
  // Each call builds a ChatService of its own, so the three features share a timeout but no
  // service instance.
  const createFeature = (serverApi: BoundChatApi, hasAvailableToStartChat: () => boolean) => ({
    chatService: new ChatService({ serverApi, timeoutRequest: CHAT_REQUEST_TIMEOUT_MS }),
    hasAvailableToStartChat,
  });
  // User and session use the same resolver with different auth tests: any auth for the user
  // server, reserve auth for the session server. The stream rule is spelled out and needs all four
  // checks. With a server URL, a stream number and regular auth, but no active stream, it still
  // gives false.
  return {
    userChatFeature: createFeature(
      parts.userServerApi,
      resolveHasAvailableToStartChat({
        hasAvailableAnyAuth: parts.hasAnyAuthForUserServer,
        connectionStateStore: parts.userConnectionStateStore,
      }),
    ),
    sessionChatFeature: createFeature(
      parts.sessionServerApi,
      resolveHasAvailableToStartChat({
        hasAvailableAnyAuth: parts.hasReserveAuthForSessionServer,
        connectionStateStore: parts.sessionConnectionStateStore,
      }),
    ),
    streamChatFeature: createFeature(
      parts.settingsServerApi,
      () =>
        parts.userConnectionStateStore.state.getSipServerUrl() !== undefined &&
        parts.getActiveStreamNumber() !== undefined &&
        parts.hasAvailableRegularAuth() &&
        parts.hasActiveStream(),
    ),
  };
}

export function createQuillo({
  constructOwned,
  regularAuthToggle,
  getAvailableRegularAuth,
  appState,
  navigationStore,
}: Needs<
  'constructOwned' | 'regularAuthToggle' | 'getAvailableRegularAuth' | 'appState' | 'navigationStore'
>): Needs<'quilloStore'> {
  const quilloStore = constructOwned(() => QuilloStore.create());
  const login = bindQuilloLogin({ quilloStore, getAvailableRegularAuth });
  const route = bindQuilloRoute({ quilloStore, appState, navigationStore });
  // Both bindings follow regular authorization. Login starts before the route binding and stops
  // after it, so the route binding runs within the span of the login. A restart touches login
  // alone.
  const gate = regularAuthToggle({
    start() {
      login.start();
      route.start();
    },
    stop() {
      route.stop();
      login.stop();
    },
    restart: login.restart,
  });
  // By itself the gate would end after the navigation store.
  constructOwned(() => ({ destroy: () => gate.dispose() }));
  return { quilloStore };
}

export function createChatProviders(
  parts: Needs<
    Features | Sources | 'quilloStore' | 'notificator' | 'configuration' | 'navigation' | 'profileStore' | 'shellApi'
  >,
): ComponentType<PropsWithChildren> {
  const { navigation, profileStore, getActiveStreamNumber } = parts;
  const { state: userConnection } = parts.userConnectionStateStore;
  const { state: sessionConnection } = parts.sessionConnectionStateStore;
  const common = {
    notificator: new ChatNotificationsAdapter(parts),
    // Wrapped in an arrow, so the method keeps its receiver and the focus is read at the time of
    // the call.
    hasFocus: () => parts.shellApi.hasFocus(),
    // Read at each call, since the account can change after the contexts are built.
    getAccountNumber: () => profileStore.state.data.authUserNumber,
    requestInterval: parts.configuration.INTERVAL_REQUEST_IS_ENABLED_CHAT_IN_FAILED_STATUS,
  };
  // In all three contexts a later key wins over an earlier one: common, then the feature, then the
  // fields named here. The connection getters are passed detached from their object, so they must
  // work without a receiver.
  const session: ChatContextValues = {
    ...common,
    ...parts.sessionChatFeature,
    serverApi: parts.sessionServerApi,
    getConference: sessionConnection.getRoom,
    getName: sessionConnection.getDisplayName,
    getServerUrl: sessionConnection.getSipServerUrl,
    // No permission is looked up for a session, so its chat reports no moderator in whichever room
    // it is.
    hasModerator: () => false,
    hasShown: navigation.hasActiveSessionChatRoute,
    toChat: navigation.toSessionChat,
  };
  const user: ChatContextValues = {
    ...common,
    ...parts.userChatFeature,
    serverApi: parts.userServerApi,
    getConference: userConnection.getRoom,
    getName: userConnection.getDisplayName,
    getServerUrl: userConnection.getSipServerUrl,
    // Permissions and room are both read when asked, so a change of either counts at the next
    // call.
    hasModerator: () => profileStore.state.data.permissions.canModerateIn(userConnection.getRoom()),
    hasShown: navigation.hasActiveUserChatRoute,
    toChat: navigation.toUserChat,
  };
  const stream: ChatContextValues = {
    ...common,
    ...parts.streamChatFeature,
    serverApi: parts.settingsServerApi,
    getConference: getActiveStreamNumber,
    getName: userConnection.getDisplayName,
    getServerUrl: userConnection.getSipServerUrl,
    // Checked against the stream number, the same value that getConference gives here, and not
    // against the user's room.
    hasModerator: () => profileStore.state.data.permissions.canModerateIn(getActiveStreamNumber()),
    hasShown: navigation.hasActiveStreamChatRoute,
    toChat: navigation.toStreamChat,
  };
  // The three values are made outside the component, so a rerender passes on the same objects.
  return ({ children }) => (
    <ChatContexts session={session} user={user} stream={stream} quilloStore={parts.quilloStore}>
      {children}
    </ChatContexts>
  );
}

export const createChatBadges = (_parts: object) => ({
  UserChatBadge: () => <ChatUnreadCounter contextId="user-chat" />,
  SessionChatBadge: () => <ChatUnreadCounter contextId="session-chat" />,
  StreamChatBadge: () => <ChatUnreadCounter contextId="stream-chat" />,
  QuilloBadge: QuilloUnreadBadge,
});

/**
 * Takes the context id first and the parts later. The innermost function is the component itself.
 */
const resolveCreatePanel =
  (contextId: ChatContextId) =>
  (_parts: object): ComponentType =>
  () => <ChatPanel contextId={contextId} />;

export const createUserChatPanel = resolveCreatePanel('user-chat');
export const createSessionChatPanel = resolveCreatePanel('session-chat');
export const createStreamChatPanel = resolveCreatePanel('stream-chat');

/**
 * The import sits inside the function, so evaluating this module does not load the list.
 */
export const createQuilloPanel = (_parts: object): ComponentType =>
  createLateView(async () => (await import('../../chat/late')).QuilloListAsideContent);
