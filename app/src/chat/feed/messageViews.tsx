import {
  CopyTextAction,
  LinkDetector,
  type LinkDetectorProps,
  MessengerMessage,
  Text,
  useFormatMessage,
  useLocale,
  UserAvatar,
} from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { getInitialsFromName, toLocaleDateString } from '@pelora/utils';
import { runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { memo, type ReactNode, useState } from 'react';

import type { ChatFeedItem, PollFeedItem, TextFeedItem } from '../contracts';
import type { ChatFeedProps } from '../messages/ChatMessagesProvider';
import { PollVotingOrResults } from '../polls/PollVotingOrResults';
import { idOf } from './RowLayout';

type RowProps<Item> = { item: Item; feed: ChatFeedProps; isFresh: (id: string) => boolean };
type BubbleProps = RowProps<ChatFeedItem> & { copyAction?: ReactNode; children: ReactNode };

const CHAT_LINK_OPTIONS: LinkDetectorProps['options'] = {
  nl2br: true,
  target: '_blank',
  validate: (_text, type, token) => type === 'url' && /^https?:\/\//i.test(token.toHref()),
};

function Bubble({ item, feed, isFresh, copyAction, children }: BubbleProps) {
  const formatMessage = useFormatMessage();
  const locale = useLocale();
  const [isFadingIn] = useState(() => isFresh(idOf(item)));
  return (
    <MessengerMessage
      isFadingIn={isFadingIn}
      isWide={item.type === 'poll'}
      showAvatar
      avatar={<UserAvatar>{getInitialsFromName(item.author)}</UserAvatar>}
      author={item.author}
      date={String(toLocaleDateString(item.timestamp, locale))}
      deleteButton={item.isDeletable}
      deleteButtonTitle={formatMessage(texts.chatDeleteMessage)}
      onDeleteClick={() => feed.onDeleteMessage(idOf(item))}
      renderCopyTextAction={() => copyAction}
    >
      {children}
    </MessengerMessage>
  );
}

export const ChatTextMessageView = memo(function ChatTextMessageView(props: RowProps<TextFeedItem>) {
  const formatMessage = useFormatMessage();
  const { text } = props.item;
  const copyAction = (
    <CopyTextAction
      decodedText={text}
      copyTextTitle={formatMessage(texts.copyText)}
      copiedMessage={formatMessage(texts.copied)}
    />
  );
  return (
    <Bubble {...props} copyAction={copyAction}>
      <LinkDetector options={CHAT_LINK_OPTIONS}>{text}</LinkDetector>
    </Bubble>
  );
});

export const PollMessageView = observer(function PollMessageView({
  choices,
  ...props
}: RowProps<PollFeedItem> & { choices: Map<string, readonly number[]> }) {
  const { item, feed } = props;
  return (
    <Bubble {...props}>
      <Text type="heading-secondary">{item.question}</Text>
      <PollVotingOrResults
        poll={item}
        isVoted={feed.hasMyVoteForPoll(item.pollId)}
        hasResetVote={feed.hasAvailableResetVote(item.pollId)}
        chosen={choices.get(item.messageId) ?? []}
        onChoose={(chosen) => runInAction(() => choices.set(item.messageId, chosen))}
        onVote={feed.onVote}
        onResetVote={feed.onResetVote}
      />
    </Bubble>
  );
});
