export { ParticipantCaptionDialog } from './caption/ParticipantCaptionDialog';
export { STATUS_ACTIVE, STATUS_ALL } from './moderation/statusFilter';
export { ConferenceParticipantsList } from './views/ConferenceParticipantsList';
export { createAddParticipantsEntry, ParticipantsPanelMenu } from './views/menus';
export { ModerationParticipantsTab } from './views/ModerationParticipantsTab';
