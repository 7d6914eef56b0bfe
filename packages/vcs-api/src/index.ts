export * from './errors';
export type { OpenIdConfiguration, ServerInfo } from './oauth/discovery';
export { OAuthAuthorizer, type OAuthClient, type OAuthDependencies, type RequestSecret } from './oauth/oauthAuthorizer';
export type { AuthorizationCallback } from './oauth/redirect';
export type { TokenResponse, UserInfo } from './oauth/requests';
export {
  EPermissionTypes,
  type ConnectedProfile,
  type Permission,
  type Permissions,
  type SipCredentials,
  type UserProfile,
} from './operations/account';
export type { AccountRecord, RemovedAccounts } from './operations/accountAdministration';
export type { AddressBookContact, AddressBookGroup } from './operations/addressBook';
export type { ChatMessage } from './operations/chat';
export { EMosaics, type AudioChannel, type AudioChannels, type WebcastSettings } from './operations/conferenceControl';
export * from './operations/conferenceTypes';
export type { ServerContact, ServerContactGroup } from './operations/contacts';
export {
  ERegisteredStatuses,
  EShowOnMosaicStatuses,
  toParticipantRecord,
  type ClientType,
  type ParticipantRecord,
  type ServerParticipant,
} from './operations/participantRecord';
export {
  EResponseFastCall,
  type CallParticipantsError,
  type FastCall,
  type ParticipantsPage,
  type PurgatoryParticipant,
} from './operations/participants';
export { EStatuses, type ContactPresence, type ContactStatus } from './operations/presence';
export type { IceServer, MediaDictionaries, ServerAddress } from './operations/serverInformation';
export type { Stream, StreamWithPreview } from './operations/streams';
export type { SurfoConnection, SurfoParticipant, SurfoSession } from './operations/surfo';
export type { AuthorizationResult, SessionTokens } from './operations/tokens';
export { ServerApi } from './serverApi';
export { TokenInjector, type ActiveTokens } from './tokenInjector';
export {
  customInstance,
  postUrlEncodedForm,
  requireSuccessData,
  type GeneratedResponse,
} from './transport/customInstance';
export type { ServerCall } from './transport/operation';
export { AbortablePipeline, PipelineBuilder } from './transport/pipeline';
export { mapRequest } from './transport/requests';
export { createRequestConfig, getHeaders, type RequestConfig } from './transport/requestConfig';
