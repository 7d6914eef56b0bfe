export type * from './contracts';
export { ConferenceSettingsButton } from './ConferenceSettingsButton';
export { ConferenceSettingsModalWithParticipants } from './lateDialogs';
