import { createDebugLogger } from '@pelora/features';
import { actionOf, Store } from '@pelora/framework';
import { isAlive } from 'mobx-state-tree';

import type { Vote } from '../contracts';
import { ChatMessagesModel } from './ChatMessagesModel';
import {
  ChatMessagesSyncReaction,
  MarkMessagesReadReaction,
  type MessagesContext,
  type MessagesDependencies,
  NewMessagesNotificationReaction,
} from './reactions';

export type ChatMessagesStore = ReturnType<typeof createChatMessagesStore>;
type InPoll = { pollId: string };

const debug = createDebugLogger('ChatMessagesStore');

const SendVoteValidator = ({ instance }: MessagesContext, { pollId, optionIndex }: Vote) =>
  instance.hasMultipleChoicePoll(pollId)
    ? !instance.hasMyVoteForOption(pollId, optionIndex)
    : !instance.hasMyVoteForPoll(pollId);

const ResetVoteValidator = ({ instance }: MessagesContext, { pollId }: InPoll) =>
  instance.hasMyVoteForPoll(pollId) && !instance.hasSentVoteForPoll(pollId);

const deleteMessage = actionOf(({ dependencies }: MessagesContext, id: string) => {
  debug('deleting message:', id);
  dependencies.serverApi.deleteMessage(id);
});

/** It counts at once: a poll that went on asking would be answered twice. */
const sendVote = actionOf(({ instance, dependencies }: MessagesContext, vote: Vote) => {
  instance.addSentVote(vote);
  void dependencies.serverApi.sendMessage(instance.voteToMessage(vote.pollId, vote.optionIndex)).then(() => {
    if (isAlive(instance)) instance.removeSentVote(vote);
  });
}, SendVoteValidator);

const resetVote = actionOf(({ instance, dependencies }: MessagesContext, { pollId }: InPoll) => {
  for (const { id } of instance.myVotesForPoll(pollId)) {
    debug('deleting my vote message:', id);
    dependencies.serverApi.deleteMessage(id);
  }
}, ResetVoteValidator);

/** Its commands only hand over to the chat service: their outcome comes with the next list, or as a chat error. */
export function createChatMessagesStore(dependencies: MessagesDependencies) {
  return new Store(() => ChatMessagesModel.create(), {
    dependencies,
    executableActionFactories: { deleteMessage, sendVote, resetVote },
    reactions: [
      (context) => new MarkMessagesReadReaction(context),
      (context) => new NewMessagesNotificationReaction(context),
      (context) => new ChatMessagesSyncReaction(context),
    ],
    instanceToPublicAPI: (model) => ({
      getFeedItems: () => model.feedItems,
      hasEmptyFeed: () => model.isFeedEmpty,
      getCountUnreadMessages: () => model.countUnreadMessages,
      hasUnreadMessages: () => model.isUnreadMessages,
      hasMyVoteForPoll: (pollId: string) => model.hasMyVoteForPoll(pollId),
    }),
  }).getPublicAPI();
}
