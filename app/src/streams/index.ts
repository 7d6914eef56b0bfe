export { deactivateStreamOnCall } from './behaviours/deactivateStreamOnCall';
export { defineMoveParticipantToStreamFromConference } from './behaviours/defineMoveParticipantToStreamFromConference';
export { defineRequestConferenceSettingsWhenStreamIsActive } from './behaviours/defineRequestConferenceSettingsWhenStreamIsActive';
export { defineRequestWebcastStatus } from './behaviours/defineRequestWebcastStatus';
export { RequestUpdateStreams } from './behaviours/RequestUpdateStreams';
export type * from './contracts';
export { StreamsStoreModel } from './store/StreamsStoreModel';
