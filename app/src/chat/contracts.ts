import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';

import type { ChatService } from './service/ChatService';

export type ChatContextId = 'user-chat' | 'session-chat' | 'stream-chat';

/** The chat's operations, at the server of one context. */
export type BoundChatApi = Pick<ServerApiBinding<ServerApi>, 'chatAPI'>;

/** The chat of the user's call, of the guest's call or of the watched stream. */
export interface ChatFeature {
  chatService: ChatService;
  hasAvailableToStartChat: () => boolean;
}

export type ChatMessage = {
  readonly id: string;
  readonly my: boolean;
  readonly text: string;
  /** In ms since the epoch. */
  readonly timestamp: number;
  /** The author's name. */
  readonly title: string;
};

export type PollMode = 'single' | 'multiple';
export type Poll = { pollId: string; question: string; options: readonly string[]; mode: PollMode };
export type Vote = { pollId: string; optionIndex: number };

/** The names of those who chose each answer. */
type VotesByOptionIndex = ReadonlyMap<number, readonly string[]>;

export type Authorship = { author: string; timestamp: number; isDeletable: boolean };
export type TextFeedItem = Authorship & { type: 'message'; id: string; text: string };
export type PollFeedItem = Authorship &
  Poll & { type: 'poll'; messageId: string; votesByOptionIndex: VotesByOptionIndex };
export type ChatFeedItem = TextFeedItem | PollFeedItem;
