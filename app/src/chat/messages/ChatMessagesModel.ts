import { removeDirectionMarks } from '@pelora/utils';
import { observable } from 'mobx';
import { types } from 'mobx-state-tree';

import type { Authorship, ChatFeedItem, ChatMessage, Poll, TextFeedItem, Vote } from '../contracts';
import { buildVoteMessage, decodeChatText, parseChatMessageContent, shortenText } from './content';

type ParsedPoll = Authorship & Poll & { type: 'poll'; id: string };
type CountedVote = Vote & { author: string; isMy: boolean };
type ParsedVote = CountedVote & { type: 'vote'; id: string };
/** A plain message is its own feed item, and stays the same object for as long as it is held. */
type ParsedChatMessage = TextFeedItem | ParsedPoll | ParsedVote;
type Held = { message: ChatMessage; parsedMessage: ParsedChatMessage };

function parse({ id, my, timestamp, ...message }: ChatMessage): ParsedChatMessage {
  const text = shortenText(message.text);
  const content = parseChatMessageContent(text);
  const author = removeDirectionMarks(shortenText(message.title));
  if (content.type === 'plain')
    return {
      type: 'message',
      id,
      timestamp,
      isDeletable: my,
      author,
      text: removeDirectionMarks(decodeChatText(text)),
    };
  if (content.type === 'poll') return { ...content, id, timestamp, isDeletable: my, author };
  return { ...content, id, author, isMy: my };
}

const hold = (message: ChatMessage): Held => ({ message, parsedMessage: parse(message) });

function append<Key, Item>(lists: Map<Key, Item[]>, key: Key, item: Item): void {
  const list = lists.get(key);
  if (list) list.push(item);
  else lists.set(key, [item]);
}

const isSame = (one: ChatMessage, other: ChatMessage) =>
  one.text === other.text && one.title === other.title && one.my === other.my && one.timestamp === other.timestamp;

/**
 * Messages are plain records that are parsed once, with the read marks beside them: a tree node for each would take a
 * long chat most of a second. Ids, poll ids and option indexes are strangers', so they only ever key maps.
 */
export const ChatMessagesModel = types
  .model('ChatMessages')
  .volatile(() => ({
    _messages: [] as readonly Held[],
    unreadIds: new Set() as ReadonlySet<string>,
    isReceived: false,
    /** The user's own, from the click until the server has them, by their text. */
    sentVotes: observable.map<string, CountedVote>(undefined, { deep: false }),
  }))
  .views((self) => ({
    get parsedMessages(): ParsedChatMessage[] {
      return self._messages.map(({ parsedMessage }) => parsedMessage);
    },
    get unreadMessages(): ParsedChatMessage[] {
      return this.parsedMessages.filter(({ id }) => self.unreadIds.has(id));
    },
    get countUnreadMessages(): number {
      return self.unreadIds.size;
    },
    get isUnreadMessages(): boolean {
      return self.unreadIds.size > 0;
    },
    get votes(): ParsedVote[] {
      return this.parsedMessages.filter((message) => message.type === 'vote');
    },
    get votesByPollId(): Map<string, CountedVote[]> {
      const votesByPollId = new Map<string, CountedVote[]>();
      for (const vote of [...this.votes, ...self.sentVotes.values()]) append(votesByPollId, vote.pollId, vote);
      return votesByPollId;
    },
  }))
  .views((self) => {
    const votesOf = (pollId: string) => self.votesByPollId.get(pollId) ?? [];
    const isMyVoteFor = (pollId: string) => (vote: CountedVote) => vote.isMy && vote.pollId === pollId;
    const toPollItem = ({ id, ...poll }: ParsedPoll): ChatFeedItem => {
      const votesByOptionIndex = new Map<number, string[]>();
      for (const { optionIndex, author } of votesOf(poll.pollId)) {
        if (optionIndex < poll.options.length) append(votesByOptionIndex, optionIndex, author);
      }
      return { ...poll, messageId: id, votesByOptionIndex };
    };
    return {
      /** What can be taken back. */
      myVotesForPoll: (pollId: string) => self.votes.filter(isMyVoteFor(pollId)),
      hasSentVoteForPoll: (pollId: string) => [...self.sentVotes.values()].some(isMyVoteFor(pollId)),
      hasMyVoteForPoll: (pollId: string) => votesOf(pollId).some(({ isMy }) => isMy),
      hasMyVoteForOption: (pollId: string, index: number) =>
        votesOf(pollId).some(({ isMy, optionIndex }) => isMy && optionIndex === index),
      hasMultipleChoicePoll: (pollId: string) =>
        self.parsedMessages.find((it): it is ParsedPoll => it.type === 'poll' && it.pollId === pollId)?.mode !==
        'single',
      voteToMessage: (pollId: string, optionIndex: number) => buildVoteMessage({ pollId, optionIndex }),
      get feedItems(): ChatFeedItem[] {
        return self.parsedMessages
          .filter((message) => message.type !== 'vote')
          .map((message) => (message.type === 'poll' ? toPollItem(message) : message));
      },
      /** Nobody has written, which isn't known before the first list. */
      get isFeedEmpty(): boolean {
        return self.isReceived && this.feedItems.length === 0;
      },
    };
  })
  .actions((self) => {
    function addMessages(added: readonly ChatMessage[]) {
      if (added.length === 0) return;
      self._messages = self._messages.concat(added.map(hold));
      self.unreadIds = new Set([...self.unreadIds, ...added.map(({ id }) => id)]);
    }
    function replaceMessages(list: readonly ChatMessage[]) {
      const before = new Map(self._messages.map((held) => [held.message.id, held]));
      const hasSameIds = list.length === before.size && list.every(({ id }) => before.has(id));
      const messages = new Map(hasSameIds ? before : undefined);
      const unreadIds = new Set<string>();
      let isChanged = !hasSameIds;
      for (const message of list) {
        const held = before.get(message.id);
        const isKept = held !== undefined && isSame(held.message, message);
        // The next list is compared with the records of this one.
        if (isKept) held.message = message;
        messages.set(message.id, isKept ? held : hold(message));
        if (!held || self.unreadIds.has(message.id)) unreadIds.add(message.id);
        isChanged ||= !isKept;
      }
      if (!isChanged) return;
      self._messages = [...messages.values()];
      self.unreadIds = unreadIds;
    }
    return {
      /** Takes the whole list. Its order counts only when the set of ids has changed. */
      setMessages(list: readonly ChatMessage[]) {
        self.isReceived = true;
        const hasOnlyGrown = self._messages.every(({ message }, index) => message === list[index]);
        if (hasOnlyGrown) addMessages(list.slice(self._messages.length));
        else replaceMessages(list);
        for (const vote of self.votes) if (vote.isMy) self.sentVotes.delete(buildVoteMessage(vote));
      },
      clearMessages() {
        self.isReceived = false;
        self._messages = [];
        self.unreadIds = new Set();
      },
      markAllAsRead() {
        self.unreadIds = new Set();
      },
      addSentVote({ pollId, optionIndex }: Vote) {
        const vote = { pollId, optionIndex, author: '', isMy: true };
        self.sentVotes.set(buildVoteMessage(vote), vote);
      },
      removeSentVote(vote: Vote) {
        self.sentVotes.delete(buildVoteMessage(vote));
      },
    };
  });
