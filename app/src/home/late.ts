export { ConferenceInformationModal } from './details/ConferenceInformationModal';
export { ListedConferenceSettingsModal } from './details/ListedConferenceSettingsModal';
export { ConferenceScheduledModal } from './scheduling/ConferenceScheduledModal';
export { SchedulingConferenceModal } from './scheduling/SchedulingConferenceModal';
