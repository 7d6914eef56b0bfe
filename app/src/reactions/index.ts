export { createServiceChannelTable } from './channel/createServiceChannelTable';
export type { ServiceChannelEntry } from './channel/ServiceChannelStore';
export { ROOM_EVENT } from './channel/wire';
export type { ReactionsPorts } from './useReactions';
export { type RoomChannelPorts, useRoomServiceChannel } from './useRoomServiceChannel';
