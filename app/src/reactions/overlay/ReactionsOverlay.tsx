/*
 * Draws the reactions of one room as flying emojis with a chip for the author. The outer component
 * only asks whether reactions are enabled. The feed hook runs in the inner one, so disabling them
 * unmounts it and drops what it held. An item leaves when its animation ends, through the `remove`
 * that the feed gave it.
 */
import './ReactionsOverlay.css';

import { Chip, Emoji, FlyingAnimation, LayoutAnimationFrame, ReactionContainer } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import type { ReactionsPorts } from '../useReactions';
import { useReactionsFeed } from './useReactionsFeed';

type Room = {
  ports: ReactionsPorts;
  participants: { getParticipantByNumber(number: string): { displayName: string } | undefined };
};

const AuthorChip = observer(function AuthorChip({ ports, participants, authorId }: Room & { authorId: string }) {
  const formatMessage = useMessages();
  // Case is ignored, so 'ABC' from the room matches an own id of 'abc'. Without an own id nobody
  // counts as "you".
  const isOwn = authorId.toLowerCase() === ports.getAuthorId()?.toLowerCase();
  // An empty display name gives way to the author's id as well, because of `||`. React inserts the
  // name as text, so markup in it is shown as typed.
  return (
    <Chip size="medium" color={isOwn ? 'blue' : 'grey'}>
      <span className="flying-reaction__author">
        {isOwn ? formatMessage(texts.you) : participants.getParticipantByNumber(authorId)?.displayName || authorId}
      </span>
    </Chip>
  );
});

const FlyingReactions = observer(function FlyingReactions(room: Room) {
  const reactions = useReactionsFeed(room.ports);
  if (reactions.length === 0) return null;
  // The message id is the key, so an item keeps its element and its running animation when an
  // older one is removed.
  return (
    <LayoutAnimationFrame>
      {reactions.map(({ id, type, authorId, remove }) => (
        <FlyingAnimation key={id} align="random" onAnimationEnd={remove}>
          <ReactionContainer>
            <span className="flying-reaction__emoji">
              <Emoji emotion={type} />
            </span>
            <span className="flying-reaction__chip">
              <AuthorChip {...room} authorId={authorId} />
            </span>
          </ReactionContainer>
        </FlyingAnimation>
      ))}
    </LayoutAnimationFrame>
  );
});

/** Lets each reaction of a room fly over the workspace, with the name of its author. */
export const ReactionsOverlay = observer(function ReactionsOverlay({
  conference,
  ...room
}: Room & { conference: { hasEnabledReactions(): boolean } }) {
  return conference.hasEnabledReactions() ? <FlyingReactions {...room} /> : null;
});
