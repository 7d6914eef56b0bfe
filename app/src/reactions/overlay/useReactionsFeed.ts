import { useEffect, useState } from 'react';

import { type ReactionMessage, ReactionMessageGuards, type ReactionType } from '../channel/ReactionMessage';
import { drainQueue } from '../channel/ServiceChannelStore';
import { type ReactionsPorts, useReactions } from '../useReactions';

export type ShownReaction = {
  id: string;
  authorId: string;
  type: ReactionType;
  referenceId?: string;
  remove: () => void;
};

/** More nobody can follow, and whoever sends thousands would freeze everybody's window. */
const MOST_FLYING = 50;
/** What comes within this time is drawn in one go. */
const GATHERING_MS = 50;

/** The reactions that have arrived and were neither removed nor taken back, oldest first. What is too many is dropped. */
export function useReactionsFeed(ports: ReactionsPorts): ShownReaction[] {
  const { serviceChannel } = useReactions(ports);
  const [reactions, setReactions] = useState<ShownReaction[]>([]);

  useEffect(() => {
    if (!serviceChannel) return undefined;
    const removeWhere = (isMeant: (reaction: ShownReaction) => boolean) =>
      setReactions((shown) => shown.filter((reaction) => !isMeant(reaction)));
    // In a tiny window there is no feed, and what came meanwhile would fly all at once.
    serviceChannel.inputReactions.clear();
    const take = (message: ReactionMessage) => {
      if (ReactionMessageGuards.hasReactionOutgoingMessage(message)) {
        const { id, payload } = message;
        const remove = () => removeWhere((reaction) => reaction.id === id);
        setReactions((shown) => (shown.length < MOST_FLYING ? [...shown, { ...payload, id, remove }] : shown));
      } else if (ReactionMessageGuards.hasDeleteReactionOutgoingMessage(message)) {
        removeWhere(({ referenceId }) => referenceId === message.payload.referenceId);
      }
    };
    return drainQueue(serviceChannel.inputReactions, take, GATHERING_MS);
  }, [serviceChannel]);

  return reactions;
}
