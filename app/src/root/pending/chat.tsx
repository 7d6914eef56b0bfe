/*
 * Supplies chat in a form that does not start. User, session and stream share one inert feature
 * object, and the badges and panels have no content.
 */
import { messagesDescriptors } from '@pelora/translations';
import { noop } from '@pelora/utils';
import { Fragment, type ComponentType, type PropsWithChildren } from 'react';

import type { ChatFeature } from '../../chat';
import type { Needs } from '../parts';
import { emptyPanel, emptyStep, Nothing } from './standIns';

declare module '../parts' {
  interface Parts {
    userChatFeature: ChatFeature;
    sessionChatFeature: ChatFeature;
    streamChatFeature: ChatFeature;
  }
}

/**
 * `wait` returns a promise that never settles, so code after an await on it does not run. `start`
 * does nothing and leaves `isStarted` false.
 */
const noChat: ChatFeature = {
  chatService: { isStarted: false, start: noop, stop: noop, wait: () => new Promise(noop) },
  hasAvailableToStartChat: () => false,
};

export function createChatFeatures(): Needs<'userChatFeature' | 'sessionChatFeature' | 'streamChatFeature'> {
  // All three parts are the same object and cannot be told apart by identity.
  return { userChatFeature: noChat, sessionChatFeature: noChat, streamChatFeature: noChat };
}

/**
 * A Fragment still draws its children; `Nothing` in its place would blank whatever is wrapped.
 */
export const createChatProviders = (_parts: object): ComponentType<PropsWithChildren> => Fragment;

export const createChatBadges = (_parts: object) => ({
  UserChatBadge: Nothing,
  SessionChatBadge: Nothing,
  StreamChatBadge: Nothing,
  QuilloBadge: Nothing,
});

export const createQuillo = emptyStep;
export const createUserChatPanel = emptyPanel(messagesDescriptors.navigationChat);
export const createSessionChatPanel = emptyPanel(messagesDescriptors.navigationChat);
export const createStreamChatPanel = emptyPanel(messagesDescriptors.navigationChat);
export const createQuilloPanel = emptyPanel(messagesDescriptors.navigationQuillo);
