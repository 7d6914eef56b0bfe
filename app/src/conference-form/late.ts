export { InviteOrAddParticipantsContainer } from './invite/InviteOrAddParticipantsContainer';
export { AddParticipantsModal } from './members/AddParticipantsModal';
export { AddParticipantsToConferenceModal } from './members/AddParticipantsToConferenceModal';
export { createMemberPickerCoreApi } from './members/ports';
export { CreateConferenceFormHost, EditConferenceFormHost } from './screens/hosts';
