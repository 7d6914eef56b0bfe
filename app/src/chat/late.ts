export { ChatMessagesList } from './feed/ChatFeed';
export { ChatNewMessageForm } from './form/ChatNewMessageForm';
export { ChatPanelView } from './panel/ChatPanelView';
export { ChatModeratorMenu, EnableChatButton } from './panel/moderatorActions';
export { QuilloListAsideContent } from './quillo/QuilloMessageList';
