import './ChatFeed.css';

import { createBlock, MessageList, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import type { ChatFeedItem } from '../contracts';
import { type ChatFeedProps, withChatMessages } from '../messages/ChatMessagesProvider';
import { ChatPlaceholder } from '../panel/ChatPlaceholder';
import { ChatTextMessageView, PollMessageView } from './messageViews';
import { idOf } from './RowLayout';
import { useArrivals } from './useArrivals';
import { useDrawnRows } from './useDrawnRows';

type RowsProps = ReturnType<typeof useArrivals> & { items: readonly ChatFeedItem[]; feed: ChatFeedProps };

const block = createBlock('chat-feed');

function Rows({ items, arrived, isFresh, feed }: RowsProps) {
  const { drawn, above, below, scrollerRef, aboveRef, onScroll } = useDrawnRows(items, arrived);
  // Kept here, since a poll that is scrolled away leaves the page.
  const [choices] = useState(() => observable.map<string, readonly number[]>(undefined, { deep: false }));
  return (
    <MessageList isAnnounced={false} contentRef={scrollerRef} onScroll={onScroll}>
      <div ref={aboveRef} className={block.element('space')} style={{ height: above }} aria-hidden />
      {drawn.map((item) =>
        item.type === 'poll' ? (
          <PollMessageView key={idOf(item)} item={item} feed={feed} isFresh={isFresh} choices={choices} />
        ) : (
          <ChatTextMessageView key={idOf(item)} item={item} feed={feed} isFresh={isFresh} />
        ),
      )}
      <div className={block.element('space')} style={{ height: below }} aria-hidden />
    </MessageList>
  );
}

const ChatFeed = observer(function ChatFeed(feed: ChatFeedProps) {
  const formatMessage = useFormatMessage();
  const items = feed.getFeedItems();
  const { arrived, isFresh } = useArrivals(items);
  return (
    <>
      {feed.hasEmptyFeed() ? (
        <ChatPlaceholder>{formatMessage(texts.noMessages)}</ChatPlaceholder>
      ) : (
        // The first messages open at their end at once, also when they come after the panel.
        <Rows key={String(items.length > 0)} {...{ items, arrived, isFresh, feed }} />
      )}
      <div className={block.element('announcement')} role="log">
        {arrived.map((item) => (
          <p key={idOf(item)}>{`${item.author}: ${item.type === 'poll' ? item.question : item.text}`}</p>
        ))}
      </div>
    </>
  );
});

export const ChatMessagesList = withChatMessages(ChatFeed);
