export type * from './contracts';
export { ChatNotificationsAdapter } from './adapters/ChatNotificationsAdapter';
export { ChatContexts, type ChatContextValues } from './contexts/ChatContexts';
export { ChatPanel, ChatUnreadCounter } from './contexts/consumers';
export { bindQuilloLogin, bindQuilloRoute } from './quillo/bindings';
export { QuilloUnreadBadge } from './quillo/QuilloProvider';
export { QuilloStore } from './quillo/QuilloStore';
export { CHAT_REQUEST_TIMEOUT_MS, ChatService } from './service/ChatService';
