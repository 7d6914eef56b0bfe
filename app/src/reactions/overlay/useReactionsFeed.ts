import { useEffect, useState } from 'react';

import { ReactionMessageGuards, type ReactionType } from '../channel/ReactionMessage';
import { drainQueue } from '../channel/ServiceChannelStore';
import { type ReactionsPorts, useReactions } from '../useReactions';

export type ShownReaction = {
  id: string;
  authorId: string;
  type: ReactionType;
  referenceId?: string;
  remove: () => void;
};

/** The reactions that have arrived and were neither removed nor taken back, oldest first. */
export function useReactionsFeed(ports: ReactionsPorts): ShownReaction[] {
  const { serviceChannel } = useReactions(ports);
  const [reactions, setReactions] = useState<ShownReaction[]>([]);

  useEffect(() => {
    if (!serviceChannel) return undefined;
    const removeWhere = (isMeant: (reaction: ShownReaction) => boolean) =>
      setReactions((shown) => shown.filter((reaction) => !isMeant(reaction)));
    // In a tiny window there is no feed, and what came meanwhile would fly all at once.
    serviceChannel.inputReactions.clear();
    return drainQueue(serviceChannel.inputReactions, (message) => {
      if (ReactionMessageGuards.hasReactionOutgoingMessage(message)) {
        const { id, payload } = message;
        const remove = () => removeWhere((reaction) => reaction.id === id);
        setReactions((shown) => [...shown, { ...payload, id, remove }]);
      } else if (ReactionMessageGuards.hasDeleteReactionOutgoingMessage(message)) {
        removeWhere(({ referenceId }) => referenceId === message.payload.referenceId);
      }
    });
  }, [serviceChannel]);

  return reactions;
}
