export type * from './contracts';
export type { ConferenceEndTimeSources } from './end-time/ports';
export { isAccessDeniedError } from './errors';
export { createTemporaryConferenceAndCallRequester } from './group-call/createTemporaryConferenceAndCallRequester';
export { showGroupCallParticipantsError } from './group-call/groupCallErrors';
export {
  removeTemporaryConference,
  resolveCreateTemporaryConference,
  resolveCreateTemporaryConferenceAndCallParticipants,
} from './group-call/temporaryConference';
export { createLoggedStarter } from './polling/createLoggedStarter';
export { bindStreamConferenceFeatures, defineSyncCallConferenceFeatures } from './polling/featuresPollers';
export {
  type ConferenceSettingsPoller,
  createStreamRequesterConferenceSettings,
  defineSyncCallConferenceSettings,
} from './polling/settingsPollers';
export { ConferenceSettingsModel } from './store/ConferenceSettingsModel';
export { createConferenceSettingsAndFeatures } from './store/createConferenceSettingsAndFeatures';
export type { ModeratorToolbarSources } from './toolbar/ModeratorToolbar';
