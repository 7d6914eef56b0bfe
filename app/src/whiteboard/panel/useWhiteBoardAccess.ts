import { useState } from 'react';

import { type RoomChannelPorts, useRoomServiceChannel } from '../../reactions';

/**
 * Room and keys of the last login. A renewed token has a channel of its own, and until that is in, or while it is refused,
 * the room's last keys hold: without them the board would close. For an `observer` only.
 */
export function useWhiteBoardAccess(ports: RoomChannelPorts) {
  const { isNotAvailable, serviceChannel } = useRoomServiceChannel(ports);
  const given = serviceChannel?.accessKeys;
  const [last, setLast] = useState<{ room: string; serverUrl: string; accessKeys: NonNullable<typeof given> }>();
  if (serviceChannel && given && given !== last?.accessKeys) {
    const { room, serverUrl } = serviceChannel.auth;
    setLast({ room, serverUrl, accessKeys: given });
  }
  const isOfRoom = last?.room === ports.getRoom() && last?.serverUrl === ports.getServerUrl();
  return { isNotAvailable, access: isOfRoom ? last : undefined };
}
