export { ConferenceSettingsModalInCall } from './views/ConferenceSettingsModalInCall';
export { ConferenceSettingsModalWithParticipants } from './views/ConferenceSettingsModalWithParticipants';
