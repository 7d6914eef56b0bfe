/*
 * Wires what lies between the stored connection profiles and a signed-in client: settings, tokens,
 * certificate trust, authorization and the screens for them. The settings come first, because the
 * server APIs read the current URL from them, and certificate trust and authorization build on
 * those APIs. Sign-in is synchronized with the profiles only once both the authorization service
 * and the certificate store are ready. Two watchers tell the user of a changed certificate and of
 * a connection that stays away. At shutdown one hook stops the synchronizing and another destroys
 * the service.
 */
import { reaction, when } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ComponentType, PropsWithChildren } from 'react';

import {
  createAuthorizationService,
  createCertificateTrustManager,
  ProfilesRegistry,
  TokenCollection,
  type AuthorizationService,
  type CertificateTrustApi,
  type CertificateTrustManager,
  type ConferenceConnection,
} from '@pelora/auth-service';
import { createCredentialStore, type ServerApiBinding } from '@pelora/sdk';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { messagesDescriptors } from '@pelora/translations';
import { msPerSecond } from '@pelora/utils';
import { ServerApi } from '@pelora/vcs-api';

import type { ConnectionState } from '../../connection';
import {
  AuthorizationFailureGate,
  ConnectionSettingsProfilesSource,
  createCertificateTrustApi,
  createCertificateTrustCoreApi,
  createCertificateTrustServerApi,
  createConnectionSettingsStore,
  createProfileAuthorization,
  localizeCorporateProfileName,
  ProfileAuthorizationSynchronizer,
  ServerCertificateWatch,
  seedConnectionSettings,
  ShouldUpdateInfo,
  type CertificateFault,
  type ConnectionSettings,
  type ProfileCheckPorts,
} from '../../connection-profiles';
import type { RoutedProps } from '../../navigation';
import { createBoundServerApi, createLateView, createPageFormatter } from '../../shared';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    connectionSettingsStore: ConnectionSettings;

    tokenCollection: TokenCollection;
    /** Each call names its server. The token of that server is filled in. */
    serverApiInstance: ServerApi;
    /** At the server of the current profile. Without one, each call throws at once. */
    settingsServerApi: ServerApiBinding<ServerApi>;
    getActiveAccessToken: TokenCollection['getActiveAccessToken'];
    /** Returns the end of the subscription. */
    onChangeActiveTokens: (listener: () => void) => () => void;

    certificateTrustStore: CertificateTrustManager;
    certificateTrustApi: CertificateTrustApi;
    /** What a form needs to check a profile before it stores it. */
    profileCheckPorts: ProfileCheckPorts;

    profilesRegistry: ProfilesRegistry;
    authorizationService: AuthorizationService;
    /** Signs the current profile in again with its stored login. */
    retryAuth: () => void;
    /** Does so only for the current profile, and only where its sign-in has failed or waits for the server. */
    resumeAuthorization: (profileId: string) => void;
    /**
     * Ends the wait for readiness as well as a synchronizer that already runs.
     */
    stopAuthorizing: () => void;
    /** Why the current profile's server is out of reach, if it is for its certificate. */
    getServerCertificateFault: () => CertificateFault | undefined;
    /**
     * Does nothing where no profile is current.
     */
    editCurrentProfile: () => void;
  }
}

/**
 * Given to both the profiles source and the registry, so the two work with the same strategy.
 */
const STRATEGY = 'loginPassword';
/** As which the client signs in to its server. */
const CLIENT_ID = 'pelora-desktop';
/** Half of the time for which a connection may be away before the user is told. */
const HALF_PATIENCE = 30 * msPerSecond;

const loadScreens = () => import('../../connection-profiles/late');

export function createConnectionSettings({
  constructOwned,
  storage,
  shellApi,
  notificator,
  intlStore,
}: Needs<'constructOwned' | 'storage' | 'shellApi' | 'notificator' | 'intlStore'>): Needs<'connectionSettingsStore'> {
  // The first function builds the store from what was stored and from the shell's configuration.
  // The second ties the finished store to storage, so later changes are written back under the
  // same key that the seed was read from.
  const { state: connectionSettingsStore } = constructOwned(
    () =>
      createConnectionSettingsStore({
        initialState: seedConnectionSettings(storage.read('connectionSettings'), shellApi.configORMA),
        coreApi: { hideSipServerUrlError: () => void notificator.connection.errors.failedToFetch.hide() },
      }),
    ({ state }) =>
      storage.bindSnapshot('connectionSettings', () => {
        // Only these three fields are stored. A new field that should outlast the session has to
        // be named here too.
        const { displayName, currentConnectionProfile, connectionProfiles } = state.getSnapshot();
        return { displayName, currentConnectionProfile, connectionProfiles };
      }),
  );
  // The name is passed as a function, so the text is worked out when it is asked for and not fixed
  // at this point.
  localizeCorporateProfileName(connectionSettingsStore, () =>
    createPageFormatter(intlStore)(messagesDescriptors.corporate),
  );
  return { connectionSettingsStore };
}

export function createServerApis({
  shellApi,
  connectionSettingsStore,
  effect,
}: Needs<'shellApi' | 'connectionSettingsStore' | 'effect'>): Needs<
  'tokenCollection' | 'serverApiInstance' | 'settingsServerApi' | 'getActiveAccessToken' | 'onChangeActiveTokens'
> {
  // One collection serves the whole client. ServerApi takes its tokens from it, and
  // createAuthorization receives the same instance as a part, so a token gained at sign-in is
  // there for the requests.
  const tokenCollection = new TokenCollection({
    credentialStore: createCredentialStore({ space: 'refreshTokens', key: shellApi.passwordStoreKey }),
  });
  const serverApi = new ServerApi({ tokenCollection });
  // The bound API wraps the same ServerApi instance. It asks for the server URL through a getter,
  // so a change of profile needs no new binding.
  return {
    tokenCollection,
    serverApiInstance: serverApi,
    settingsServerApi: createBoundServerApi({
      serverApi,
      getServerUrl: connectionSettingsStore.getSipServerUrl,
      ownEffect: effect,
    }),
    getActiveAccessToken: (origin) => tokenCollection.getActiveAccessToken(origin),
    // One listener hears of both the regular and the reserve token. It is called without
    // arguments, so it has to read the token that it needs for itself.
    onChangeActiveTokens: (listener) => {
      const offRegular = tokenCollection.subscribeActiveRegularToken(() => listener());
      const offReserve = tokenCollection.subscribeReserveToken(() => listener());
      // Ends both subscriptions. With one left, the listener would still be called for that kind
      // of token.
      return () => {
        offRegular();
        offReserve();
      };
    },
  };
}

export function createCertificateTrust({
  constructOwned,
  notificator,
  connectionSettingsStore,
  shellApi,
  serverApiInstance,
}: Needs<'constructOwned' | 'notificator' | 'connectionSettingsStore' | 'shellApi' | 'serverApiInstance'>): Needs<
  'certificateTrustStore' | 'certificateTrustApi' | 'profileCheckPorts'
> {
  const certificateTrustStore = constructOwned(() =>
    createCertificateTrustManager({
      coreApi: createCertificateTrustCoreApi(notificator, connectionSettingsStore),
      serverApi: createCertificateTrustServerApi(shellApi, serverApiInstance),
    }),
  );
  const certificateTrustApi = createCertificateTrustApi(certificateTrustStore);
  // Added only to the ports of the profile check. The certificateTrustApi part is passed on just
  // as createCertificateTrustApi made it.
  const clearDraftCertificate = () => certificateTrustStore.state.clearDraftCertificate();
  return {
    certificateTrustStore,
    certificateTrustApi,
    profileCheckPorts: {
      serverApi: serverApiInstance,
      certificateTrustApi: { ...certificateTrustApi, clearDraftCertificate },
    },
  };
}

/**
 * Narrows a connection to what the authorization service takes: two getters, the event of entering
 * a conference and the way to refuse its token. The getters are handed over detached, so they must
 * work without a receiver.
 */
const toConferenceConnection = ({ state, executableActions }: ConnectionState): ConferenceConnection => ({
  getConferenceToken: state.getConferenceToken,
  getSipServerUrl: state.getSipServerUrl,
  subscribeEnterConference: (listeners) => executableActions.subscribeEnterConference.subscribe(listeners),
  refuseConferenceToken: (token) => executableActions.refuseConferenceToken.execute(token),
});

export function createAuthorization(
  parts: Needs<
    | 'constructOwned'
    | 'connectionSettingsStore'
    | 'serverApiInstance'
    | 'tokenCollection'
    | 'certificateTrustStore'
    | 'certificateTrustApi'
    | 'userConnectionReference'
    | 'sessionConnectionReference'
    | 'authorizationServiceReference'
  >,
): Needs<'profilesRegistry' | 'authorizationService' | 'retryAuth' | 'resumeAuthorization' | 'stopAuthorizing'> {
  const { constructOwned, connectionSettingsStore, tokenCollection } = parts;
  // The one link from the settings to authorization: the registry hears of profile changes through
  // it, and the synchronizer of updated settings.
  const source = new ConnectionSettingsProfilesSource({ connectionSettingsStore, strategy: STRATEGY });
  const profilesRegistry = constructOwned(
    () => new ProfilesRegistry({ strategy: STRATEGY, subscribeToProfileChanges: source.subscribe }),
  );
  // Both references are read once, here, so a connection has to be set before this function runs
  // to take part. One that is not set gives undefined and is filtered out below: with the user
  // connection alone, the service gets a list of one.
  const connections = [parts.userConnectionReference.get(), parts.sessionConnectionReference.get()];
  const authorizationService = constructOwned(() =>
    createAuthorizationService({
      serverApi: parts.serverApiInstance,
      tokenCollection,
      profilesRegistry,
      certificateTrustApi: parts.certificateTrustApi,
      clientId: CLIENT_ID,
      connectionStateStores: connections.filter((connection) => connection !== undefined).map(toConferenceConnection),
    }),
  );
  // Of these three, applyAuthorization stays in this function for the synchronizer, while the
  // other two are handed on as parts.
  const { applyAuthorization, retryAuth, resumeAuthorization } = createProfileAuthorization({
    authorizationService,
    connectionSettingsStore,
    profilesRegistry,
    tokenCollection,
  });
  // Only built here. Its start waits for the condition below, which is met at once if both stores
  // are ready by then.
  const synchronizer = new ProfileAuthorizationSynchronizer({
    profilesRegistry,
    subscribeToUpdatedSettings: source.subscribeToUpdatedSettings,
    applyAuthorization,
  });
  // Until the shell knows the certificates that the user has confirmed, it refuses the requests to their servers.
  const disarm = when(
    () => authorizationService.state.hasReady() && parts.certificateTrustStore.state.hasReady(),
    () => synchronizer.start(),
  );
  // From here on, holders of the reference can reach the service. endAuthorizationAtShutdown
  // clears it again.
  parts.authorizationServiceReference.set(authorizationService);
  // Works at either stage. Before readiness, disarm() ends the wait, so the synchronizer never
  // starts. After it, the wait is already spent and stop() does the work. As stop() is called in
  // both cases, it has to accept a synchronizer that was never started.
  const stopAuthorizing = () => {
    disarm();
    synchronizer.stop();
  };
  return { profilesRegistry, authorizationService, retryAuth, resumeAuthorization, stopAuthorizing };
}

export function watchServerCertificate({
  effect,
  authorizationService,
  userConnectionStateStore,
  connectionSettingsStore: settings,
  certificateTrustStore,
  notificator,
  navigation,
  shellApi,
  serverApiInstance,
}: Needs<
  | 'effect'
  | 'authorizationService'
  | 'userConnectionStateStore'
  | 'connectionSettingsStore'
  | 'certificateTrustStore'
  | 'notificator'
  | 'navigation'
  | 'shellApi'
  | 'serverApiInstance'
>): Needs<'getServerCertificateFault' | 'editCurrentProfile'> {
  const { state } = authorizationService;
  const watch = new ServerCertificateWatch({
    // The server counts as away in two cases: authorization failed with SERVER_UNAVAILABLE, or
    // sign-in succeeded and the user connection is still not up. Another authorization error does
    // not count by itself.
    isServerAway: () =>
      state.getAuthorizationError() === 'SERVER_UNAVAILABLE' ||
      (state.hasAuthorized() && !userConnectionStateStore.state.hasFurtherConnected()),
    // Read anew at each call, so a switch of profile or a newly confirmed fingerprint counts the
    // next time the watch asks.
    getCurrentProfile() {
      const { currentProfileId: profileId, sipServerUrl: serverUrl } = settings;
      // An empty id or URL counts as missing too, and then there is no profile to check.
      if (!profileId || !serverUrl) return undefined;
      return { serverUrl, fingerprint256: certificateTrustStore.state.getConfirmedFingerprint(profileId) };
    },
    checkCertificate: createCertificateTrustServerApi(shellApi, serverApiInstance).checkSslCertificate,
  });
  const editCurrentProfile = () => {
    // Read at the click and not when the notice was shown, so the form opens for the profile that
    // is current by then.
    const uuid = settings.currentProfileId;
    if (uuid !== undefined) navigation.toEditSettingsConnectionProfile({ uuid });
  };
  const { serverCertificateChanged } = notificator.connection.notifications;
  // Brings up the window before it navigates, so the user sees the form that opens.
  const onClick = () => {
    shellApi.sendShowWindow({ isByUser: true });
    editCurrentProfile();
  };
  effect(() => watch.start());
  // The reaction does not run for the value it starts with, only for a change. From undefined to
  // 'changed' it shows the notice, and from 'changed' to anything else it hides it.
  effect(() =>
    reaction(watch.getFault, (fault) => {
      if (fault === 'changed') void serverCertificateChanged.show({ onClick });
      else void serverCertificateChanged.hide();
    }),
  );
  return { getServerCertificateFault: watch.getFault, editCurrentProfile };
}

/** For whoever has the window closed, or has never opened it: nobody can reach them. */
export function tellOfLostConnection({
  effect,
  connectionSettingsStore: settings,
  userConnectionStateStore,
  getServerCertificateFault,
  notificator,
  shellApi,
}: Needs<
  | 'effect'
  | 'connectionSettingsStore'
  | 'userConnectionStateStore'
  | 'getServerCertificateFault'
  | 'notificator'
  | 'shellApi'
>): void {
  const { connectionLost } = notificator.connection.notifications;
  // Gives the id of the profile to tell of, or undefined where there is nothing to tell: the
  // settings do not suffice for a login, the connection is up, or the fault is a changed
  // certificate.
  const getUnconnectedProfile = () => {
    if (!settings.isValidForAuthorizationByLoginPassword || userConnectionStateStore.state.hasFurtherConnected())
      return undefined;
    // That has a notice of its own.
    return getServerCertificateFault() === 'changed' ? undefined : settings.currentProfileId;
  };
  const tell = () => void connectionLost.show({ onClick: () => shellApi.sendShowWindow({ isByUser: true }) });
  // One requester serves both halves of the wait, because the second is requested from the
  // callback of the first. Cancelling it ends whichever half is pending.
  const pause = new TimeoutRequester();
  // Runs whenever the id changes, and clears the pending pause and both notices first. A switch
  // from one unconnected profile to another therefore starts the full wait again: 30 seconds, then
  // another 30, so the notice comes after about a minute. A regained connection gives undefined,
  // and nothing new is requested.
  const follow = (unconnectedProfile: string | undefined) => {
    pause.cancelRequest();
    void connectionLost.hide();
    shellApi.withdrawSystemNotify(messagesDescriptors.noConnectionToServer);
    // The computer may sleep through the end of one pause. The other leaves it the time to connect.
    if (unconnectedProfile) pause.request(() => pause.request(tell, HALF_PATIENCE), HALF_PATIENCE);
  };
  effect(() => {
    // Fires at once, because a client that starts without a connection has no change to react to
    // and would never be told of.
    const stopWatching = reaction(getUnconnectedProfile, follow, { fireImmediately: true });
    // The watching ends first, so no new pause can begin after the last one is cancelled. A notice
    // that is already shown stays.
    return () => {
      stopWatching();
      pause.cancelRequest();
    };
  });
}

/**
 * Stops the synchronizing alone. The service lives on until the hook of endAuthorizationAtShutdown
 * runs.
 */
export function stopAuthorizingAtShutdown(parts: Needs<'addShutdownHook' | 'stopAuthorizing'>): void {
  parts.addShutdownHook(parts.stopAuthorizing);
}

export function endAuthorizationAtShutdown({
  addShutdownHook,
  authorizationService,
  authorizationServiceReference,
}: Needs<'addShutdownHook' | 'authorizationService' | 'authorizationServiceReference'>): void {
  addShutdownHook(() => {
    // Cleared before the service is destroyed, so nobody can pick up a destroyed service through
    // the reference.
    authorizationServiceReference.clear(authorizationService);
    authorizationService.destroy();
  });
}

/** The form edits the profile that its route names, and adds one where that names none. */
function createProfilePanel({
  profileCheckPorts,
  connectionSettingsStore,
  notificator,
  navigation,
  resumeAuthorization,
}: Needs<
  'profileCheckPorts' | 'connectionSettingsStore' | 'notificator' | 'navigation' | 'resumeAuthorization'
>): ComponentType<RoutedProps> {
  // Built once for each panel and shared by its renders. The form's checks, its store and its way
  // back all reach it through this one object.
  const ports = {
    ...profileCheckPorts,
    connectionSettingsStore,
    confirmRemoveConnectionProfile: () => notificator.confirms.confirmRemoveConnectionProfile.show(),
    resumeAuthorization,
    goBack: navigation.toSettingsConnectionProfiles,
  };
  return createLateView(async () => {
    const { ConnectionProfileAside } = await loadScreens();
    // Route parameters are text, so the flag is compared with 'true'. A missing or different value
    // gives false.
    return ({ params }: RoutedProps) => (
      <ConnectionProfileAside ports={ports} uuid={params.uuid} isRegisteredUser={params.isRegisteredUser === 'true'} />
    );
  });
}

/**
 * One factory under two names. Whether the form adds or edits depends on the uuid in the route and
 * not on the name used here.
 */
export { createProfilePanel as createAddProfilePanel, createProfilePanel as createEditProfilePanel };

export function createConnectionProfilesList({
  connectionSettingsStore,
  userConnectionStateStore,
  navigation,
}: Needs<'connectionSettingsStore' | 'userConnectionStateStore' | 'navigation'>): ComponentType {
  return createLateView(async () => {
    const { ConnectionProfilesList } = await loadScreens();
    // The list's callbacks are wrapped, so an argument passed on adding cannot reach the
    // navigation, and the bare uuid becomes the object that the edit route takes.
    return () => (
      <ConnectionProfilesList
        connectionSettingsStore={connectionSettingsStore}
        userConnection={userConnectionStateStore.state}
        navigateToAddProfile={() => navigation.toAddSettingsConnectionProfile()}
        navigateToEditProfile={(uuid) => navigation.toEditSettingsConnectionProfile({ uuid })}
      />
    );
  });
}

export function createShouldUpdateInfo({
  serverApiInstance,
  certificateTrustStore,
  connectionSettingsStore,
  configuration,
}: Needs<'serverApiInstance' | 'certificateTrustStore' | 'connectionSettingsStore' | 'configuration'>): ComponentType {
  // Not the connection's server: whoever needs a newer client may get no connection.
  const getServerUrl = () =>
    certificateTrustStore.state.hasReady() ? connectionSettingsStore.getSipServerUrl() : undefined;
  // Until the certificate store is ready, getServerUrl gives undefined. Sign-in waits for the same
  // store, because the shell refuses requests to those servers before then.
  return () => (
    <ShouldUpdateInfo
      serverApi={serverApiInstance}
      getServerUrl={getServerUrl}
      downloadUrl={configuration.CLIENT_DOWNLOAD_URL}
    />
  );
}

/** Without an account there is nothing to wait for. */
export function createAuthorizationFailureGate({
  authorizationService,
  certificateTrustStore,
  connectionSettingsStore,
  getServerCertificateFault,
  editCurrentProfile,
  retryAuth,
}: Needs<
  | 'authorizationService'
  | 'certificateTrustStore'
  | 'connectionSettingsStore'
  | 'getServerCertificateFault'
  | 'editCurrentProfile'
  | 'retryAuth'
>): ComponentType<PropsWithChildren> {
  // True only in the gap where the service is ready and the certificates are not. Synchronizing
  // cannot have started by then, since createAuthorization waits for both.
  const hasPendingStart = () => authorizationService.state.hasReady() && !certificateTrustStore.state.hasReady();
  // Counts only where a name is entered: a name with no password gives true, and both empty gives
  // false.
  const hasMissingPassword = () =>
    Boolean(connectionSettingsStore.enteredName) && !connectionSettingsStore.enteredPassword;
  // As an observer it renders again when isRegisteredUser changes. Without that, someone who has
  // just registered an account could go on seeing the children without the gate.
  return observer(function AccountGate({ children }: PropsWithChildren) {
    if (!connectionSettingsStore.isRegisteredUser) return children;
    return (
      <AuthorizationFailureGate
        store={authorizationService}
        hasPendingStart={hasPendingStart}
        getServerCertificateFault={getServerCertificateFault}
        hasMissingPassword={hasMissingPassword}
        onClickEditProfile={editCurrentProfile}
        onClickRetryAuthorization={retryAuth}
      >
        {children}
      </AuthorizationFailureGate>
    );
  });
}
