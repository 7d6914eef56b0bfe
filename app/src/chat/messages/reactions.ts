import { reactOnTrue, StoreReaction, togglePredicateReaction } from '@pelora/framework';
import { TimeoutRequester } from '@pelora/timeout-requester';
import type { Instance } from 'mobx-state-tree';

import type { ChatCoreApi } from '../adapters/ChatCoreApi';
import type { ChatServerApi } from '../adapters/ChatServerApi';
import type { ChatMessagesModel } from './ChatMessagesModel';

export type MessagesDependencies = {
  serverApi: Pick<ChatServerApi, 'deleteMessage' | 'sendMessage' | 'onReceiveMessages'>;
  coreApi: Pick<ChatCoreApi, 'hasShown' | 'notifyAboutOneNewMessage' | 'notifyAboutManyNewMessages'> & {
    /** Messages may be kept. */
    hasAvailable: () => boolean;
  };
};
export type MessagesContext = { instance: Instance<typeof ChatMessagesModel>; dependencies: MessagesDependencies };

const NEW_MESSAGES_NOTIFY_DELAY_MS = 1000;

export class MarkMessagesReadReaction extends StoreReaction<MessagesContext> {
  protected run() {
    return reactOnTrue(
      () => this.dependencies.coreApi.hasShown() && this.instance.isUnreadMessages,
      () => {
        this.debug('marking all messages as read');
        this.instance.markAllAsRead();
      },
    );
  }
}

/** Tells of the first unread messages. Those that follow while these are unread are only counted. */
export class NewMessagesNotificationReaction extends StoreReaction<MessagesContext> {
  protected run() {
    const { coreApi } = this.dependencies;
    const delay = new TimeoutRequester();
    const cancel = () => delay.cancelRequest();
    const schedule = () => {
      const { unreadMessages } = this.instance;
      delay.request(() => {
        const messages = unreadMessages.map(({ author }) => ({ title: author }));
        if (messages.length > 1) coreApi.notifyAboutManyNewMessages(messages);
        else if (messages[0]) coreApi.notifyAboutOneNewMessage(messages[0]);
      }, NEW_MESSAGES_NOTIFY_DELAY_MS);
    };
    this.addDisposer(reactOnTrue(() => this.instance.isUnreadMessages, schedule));
    this.addDisposer(reactOnTrue(() => !coreApi.hasAvailable(), cancel));
    return cancel;
  }
}

export class ChatMessagesSyncReaction extends StoreReaction<MessagesContext> {
  protected run() {
    const { coreApi, serverApi } = this.dependencies;
    let unsubscribe: (() => void) | undefined;
    const follow = () => {
      unsubscribe = serverApi.onReceiveMessages((messages) => {
        this.debug('update messages', messages.length);
        this.instance.setMessages(messages);
      });
    };
    const forget = () => {
      this.debug('clear messages');
      this.instance.clearMessages();
      unsubscribe?.();
    };
    this.addDisposer(togglePredicateReaction(coreApi.hasAvailable, follow, forget));
    return () => unsubscribe?.();
  }
}
