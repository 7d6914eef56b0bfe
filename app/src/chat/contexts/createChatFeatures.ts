import { createLateView } from '../../shared';
import type { ChatContextId } from '../contracts';
import type { ChatMessageFormStore } from '../form/createChatMessageFormStore';
import { ChatUnreadBadge } from '../panel/ChatUnreadBadge';
import { withContextId, withDefaultProps } from './createFeatureContexts';

export const loadViews = () => import('../late');

const ChatMessagesList = createLateView(async () => (await loadViews()).ChatMessagesList);
const ChatNewMessageForm = createLateView(async () => (await loadViews()).ChatNewMessageForm);
const ChatModeratorMenu = createLateView(async () => (await loadViews()).ChatModeratorMenu);
const EnableChatButton = createLateView(async () => (await loadViews()).EnableChatButton);

/** The views of a chat, tied to one context. */
export const createChatFeatures = (messageForm: ChatMessageFormStore, contextId: ChatContextId) => ({
  chatMessagesList: { Component: withContextId(ChatMessagesList, contextId) },
  commonModeratorActions: { Component: withContextId(ChatModeratorMenu, contextId) },
  enableChatAction: { Component: withContextId(EnableChatButton, contextId) },
  chatNewMessageForm: { Component: withDefaultProps(ChatNewMessageForm, { messageForm }) },
  chatCountUnreadMessages: { Component: withContextId(ChatUnreadBadge, contextId) },
});
