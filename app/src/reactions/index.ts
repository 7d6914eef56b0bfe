export { createServiceChannelTable, type GetServiceChannel } from './channel/createServiceChannelTable';
export type { ServiceChannelAccessKeys, ServiceChannelAuth } from './channel/ServiceChannelAuth';
export type { ServiceChannelEntry } from './channel/ServiceChannelStore';
export { ROOM_EVENT } from './channel/wire';
export type { ReactionsPorts } from './useReactions';
export { type RoomChannelPorts, type RoomChannelStatus, useRoomServiceChannel } from './useRoomServiceChannel';
