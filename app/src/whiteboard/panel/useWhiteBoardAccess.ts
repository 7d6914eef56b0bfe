import { type RoomChannelPorts, useRoomServiceChannel } from '../../reactions';

/** For an `observer` only. */
export function useWhiteBoardAccess(ports: RoomChannelPorts) {
  const status = useRoomServiceChannel(ports);
  const { serviceChannel } = status;
  return {
    ...status,
    serverUrl: serviceChannel?.auth.serverUrl,
    room: serviceChannel?.auth.room,
    accessKeys: serviceChannel?.accessKeys,
  };
}
