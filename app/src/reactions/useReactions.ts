/*
 * Shapes the room's channel for the views: idle counts as loading, and picked reactions go out
 * under the user's id.
 */
import { type RoomChannelPorts, useRoomServiceChannel } from './useRoomServiceChannel';

export type ReactionsPorts = RoomChannelPorts & { getAuthorId: () => string | undefined };

export function useReactions(ports: ReactionsPorts) {
  const { isIdle, isLoading, isNotAvailable, serviceChannel } = useRoomServiceChannel(ports);
  return {
    isShownLoader: isIdle || isLoading,
    isNotAvailable,
    serviceChannel,
    // Without an author id or a channel, the pick is dropped silently.
    onReactionSelected: (type: string) => {
      const authorId = ports.getAuthorId();
      if (authorId) serviceChannel?.pushOutputReaction({ authorId, type });
    },
  };
}
