export type * from './contracts';
export { ParticipantCaptionFormHost } from './caption/ParticipantCaptionFormHost';
export type { CaptionContext } from './caption/subscribeCaptionFormTarget';
export {
  createParticipantsStore,
  getParticipantsCountInfo,
  type ParticipantsStoreInstance,
} from './list/createParticipantsStore';
export type { ModerationTabSources } from './moderation/ports';
export { createParticipantsActions, type ParticipantsActions } from './polling/createParticipantsActions';
export { createParticipantsRequester } from './polling/createParticipantsRequester';
export {
  defineStartConferenceParticipants,
  defineStartParticipants,
  defineStartParticipantsFromStream,
} from './polling/starters';
export { startWordRequestNotifications } from './wordRequestNotifications';
