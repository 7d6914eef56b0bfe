/*
 * Assembles the tables of operations into the members of one `ServerApi` object. Tables are used
 * twice: `parameterBuilders` gives functions that tell method and address, and the token injector
 * gives functions that send. The constructor makes one injector and one authorizer, hands both to
 * `createMembers`, and the base class copies the result onto the instance. Calls then run from a
 * member through the injector, which looks up the server's token, to the operation itself.
 */
import { hasNotSupportedError } from '@pelora/fetch-json';

import { debug, disableDebug, enableDebug } from './debug';
import * as errors from './errors';
import { OAuthAuthorizer } from './oauth/oauthAuthorizer';
import { accountOperations, checkAuth, EPermissionTypes, getParametersRequestCheckAuth } from './operations/account';
import { accountAdministrationOperations } from './operations/accountAdministration';
import {
  addressBookOperations,
  convertServerGroupsToAddressBook,
  getAddressBookWithStatuses,
} from './operations/addressBook';
import { chatOperations, getApiUrlByAuth, requestAddMessageToChat } from './operations/chat';
import { conferenceControlOperations, EMosaics } from './operations/conferenceControl';
import { conferenceOperations, moderationRightsOperations } from './operations/conferences';
import { DUPLEX_PERIPHERY_MODE, EParticipantsExposureMode, OFF_PERIPHERY_MODE } from './operations/conferenceTypes';
import { contactOperations } from './operations/contacts';
import { ERegisteredStatuses, EShowOnMosaicStatuses } from './operations/participantRecord';
import { EResponseFastCall, participantOperations } from './operations/participants';
import { pollOperations } from './operations/polls';
import { EStatuses, presenceOperations } from './operations/presence';
import {
  fetchDownloadLink,
  mediaOperations,
  requestBaseInfo,
  serverInformationOperations,
} from './operations/serverInformation';
import { streamOperations } from './operations/streams';
import { surfoOperations } from './operations/surfo';
import { tokenOperations } from './operations/tokens';
import {
  getParametersRequestAcceptWordRequestDeprecated,
  getParametersRequestRejectWordRequestDeprecated,
  getParametersRequestWordDeprecated,
  getRequestParametersRejectWordRequest,
  wordAnswerOperations,
  wordOperations,
} from './operations/wordRequests';
import { type ActiveTokens, TokenInjector } from './tokenInjector';
import { parameterBuilders } from './transport/parameterBuilders';
import { getHeaders } from './transport/requestConfig';

/** Operations that are members of `ServerApi` itself. */
const directOperations = {
  ...accountOperations,
  ...accountAdministrationOperations,
  ...conferenceControlOperations,
  ...conferenceOperations,
  ...presenceOperations,
  ...serverInformationOperations,
  ...streamOperations,
  ...wordOperations,
  requestAddMessageToChat,
  requestBaseInfo,
};

/**
 * One merged table, so that the builders and the sending functions of `participantsAPI` cover the
 * same operations. On equal names the later table wins.
 */
const participantsOperations = { ...participantOperations, ...wordAnswerOperations, ...moderationRightsOperations };

// Two builders have names of their own.
const { getParametersRequestRemoveAccounts: getParametersRequestRemoveAccount, ...directBuilders } =
  parameterBuilders(directOperations);
/**
 * Destructuring takes the derived name out of `participantBuilders`, so the spread below doesn't
 * bring it along and the builder is added under its own name, with "SpectatorsList".
 */
const { getParametersRequestUpdateSpectatorList: getParametersRequestUpdateSpectatorsList, ...participantBuilders } =
  parameterBuilders(participantsOperations);

/**
 * Order matters, since a later spread or key replaces an earlier one of the same name:
 * `tokenOperations` and `getUserInfo` have to follow the injected operations to win. Injected
 * functions are new arrows without the `parameters` of their operation, which is why the builders
 * are members of their own. What stands outside a wrap call, such as `checkAuth` or
 * `getApiUrlByAuth`, gets no token filled in.
 */
const createMembers = (injector: TokenInjector, authorizer: OAuthAuthorizer) => ({
  addressBookAPI: {
    convertServerGroupsToAddressBook,
    getAddressBookWithStatuses,
    ...parameterBuilders(addressBookOperations),
    ...injector.wrapNamespaceWithInjectToken(addressBookOperations),
  },
  chatAPI: {
    getApiUrlByAuth,
    ...parameterBuilders(chatOperations),
    ...injector.wrapNamespaceWithInjectToken(chatOperations),
  },
  pollsAPI: { ...parameterBuilders(pollOperations), ...injector.wrapNamespaceWithInjectToken(pollOperations) },
  surfoAPI: { ...parameterBuilders(surfoOperations), ...injector.wrapNamespaceWithInjectToken(surfoOperations) },
  /** Needs no token. */
  mediaAPI: { ...parameterBuilders(mediaOperations), ...mediaOperations },
  participantsAPI: {
    ERegisteredStatuses,
    EShowOnMosaicStatuses,
    hasNoAnswerError: errors.hasNoAnswerError,
    hasNotExistParticipantError: errors.hasNotExistParticipantError,
    hasParticipantNotExistError: errors.hasParticipantNotExistError,
    ...participantBuilders,
    getParametersRequestUpdateSpectatorsList,
    getParametersRequestAcceptWordRequestDeprecated,
    getRequestParametersRejectWordRequest,
    getParametersRequestRejectWordRequestDeprecated,
    ...injector.wrapNamespaceWithInjectToken(participantsOperations),
  },
  contactsAPI: {
    getParametersRequestGetContactsFromServer: contactOperations.getContactsFromServer.parameters,
    getParametersRequestGetGroupsFromServer: contactOperations.getGroupsFromServer.parameters,
    getParametersRequestSaveContactsToServer: contactOperations.saveContactsToServer.parameters,
    ...injector.wrapNamespaceWithInjectToken(contactOperations),
  },

  ...directBuilders,
  ...parameterBuilders(tokenOperations),
  getParametersRequestCheckAuth,
  getParametersRequestGetStatusesContacts: presenceOperations.getStatusesContacts.parameters,
  getParametersRequestRemoveAccount,
  getParametersRequestWordDeprecated,

  ...injector.wrapNamespaceWithInjectToken(directOperations),
  /** These carry no token, or the one that they are called with. */
  ...tokenOperations,
  checkAuth,
  fetchDownloadLink,
  getUserInfo: injector.injectToken((call: { serverUrl: string; token?: string }) => authorizer.getUserInfo(call)),

  EMosaics,
  EParticipantsExposureMode,
  EPermissionTypes,
  EResponseFastCall,
  EStatuses,
  OFF_PERIPHERY_MODE,
  DUPLEX_PERIPHERY_MODE,

  ID_FORBIDDEN_ERROR: errors.ID_FORBIDDEN_ERROR,
  FAILED_TO_FETCH: errors.FAILED_TO_FETCH,
  createError: errors.createError,
  hasFailAuthError: errors.hasFailAuthError,
  hasForbiddenError: errors.hasForbiddenError,
  hasInvalidPinError: errors.hasInvalidPinError,
  hasNotAvailableRequestWordError: errors.hasNotAvailableRequestWordError,
  hasNotFoundError: errors.hasNotFoundError,
  hasNotSupportedError,
  hasPageNotFoundError: errors.hasPageNotFoundError,
  hasUnauthorizedError: errors.hasUnauthorizedError,

  getHeaders,
  debug,
  enableDebug,
  disableDebug,
});

/**
 * Derived from the returned object, so a member added in `createMembers` is typed on `ServerApi`
 * too.
 */
type Members = ReturnType<typeof createMembers>;

/** Takes the members over, so that the class below has them without naming each again. */
const MembersHolder = function (this: object, members: Members) {
  // Needs a `function`, since an arrow can't be constructed by `super`. The members become own
  // properties of the instance, so at run time one of them would hide a class method of the same
  // name.
  Object.assign(this, members);
} as unknown as new (members: Members) => Members;

/**
 * The page's way to the conferencing server's HTTP API. Each operation takes one record with `serverUrl` (without a
 * scheme) and its own values; the token of that server is filled in unless the record names one.
 */
export class ServerApi extends MembersHolder {
  /**
   * Within this class only `createInstance` sets it; `new ServerApi(...)` makes an independent
   * object and leaves it alone.
   */
  static instance: ServerApi | undefined;

  /**
   * The same injector that wrapped the members, so operations wrapped later use the same tokens
   * and report refusals to the same place.
   */
  readonly tokenInjector: TokenInjector;
  /**
   * Shared by the member `getUserInfo` and by `explicit`.
   */
  readonly oauthAuthorizer: OAuthAuthorizer;
  /** Sign-in through the identity provider; each call names its own token. */
  readonly explicit;

  constructor({ tokenCollection }: { tokenCollection: ActiveTokens }) {
    // Held in constants first, because `createMembers` needs both and `this` can't be used before
    // `super` returns.
    const tokenInjector = new TokenInjector(tokenCollection);
    const oauthAuthorizer = new OAuthAuthorizer();
    super(createMembers(tokenInjector, oauthAuthorizer));
    this.tokenInjector = tokenInjector;
    this.oauthAuthorizer = oauthAuthorizer;
    // `createExplicit` is a constant declared below the class, so an instance can be constructed
    // only once this module has run to its end.
    this.explicit = createExplicit(oauthAuthorizer);
  }

  /** Creates the one instance. Later calls give the same and ignore their argument. */
  static createInstance(dependencies: { tokenCollection: ActiveTokens }): ServerApi {
    // The right side runs only while there is no instance. If the constructor throws, nothing is
    // stored and the next call tries again.
    ServerApi.instance ??= new ServerApi(dependencies);
    return ServerApi.instance;
  }

  static getInstance(): ServerApi {
    // Can't create one on demand, as it has no token collection to give it.
    if (!ServerApi.instance) throw new Error('ServerApi is not initialized. Call ServerApi.createInstance(...) first');
    return ServerApi.instance;
  }

  /** The same operation, which fills the token in. */
  injectToken<Values extends unknown[], Answer>(operation: (...values: Values) => Answer) {
    // The first argument must be a record with a text `serverUrl` and no `token`; otherwise the
    // call goes through unchanged. When a filled-in token meets a 401, the token collection is
    // told and the caller still gets the error.
    return this.tokenInjector.injectToken(operation);
  }

  /**
   * Unlike in the injector, `names` is required here. Functions left out of it are copied as they
   * are, named members that aren't functions stay unchanged, and `namespace` itself isn't
   * modified.
   */
  wrapNamespaceWithInjectToken<Namespace extends object>(namespace: Namespace, names: readonly (keyof Namespace)[]) {
    return this.tokenInjector.wrapNamespaceWithInjectToken(namespace, names);
  }
}

/**
 * Bound, so that the methods keep their authorizer when called as members of this record. No
 * injector is involved: `explicit.getUserInfo` uses just what its call names, while `getUserInfo`
 * on `ServerApi` fills the token in.
 */
const createExplicit = (authorizer: OAuthAuthorizer) => ({
  authorize: authorizer.authorize.bind(authorizer),
  authorizeByLoginPassword: authorizer.authorizeByLoginPassword.bind(authorizer),
  getUserInfo: authorizer.getUserInfo.bind(authorizer),
  logout: authorizer.logout.bind(authorizer),
  refreshOAuthTokens: authorizer.refreshTokens.bind(authorizer),
  requestSecretByLoginPassword: authorizer.requestSecretByLoginPassword.bind(authorizer),
});
