/*
 * Connects certificate trust handling to the rest of the client through small adapters that keep
 * no state beyond a single request. Two of the factories supply what trust handling needs:
 * dialogs, servers and profile ids on one side, the certificate check and the user's answer on the
 * other. The other two take a `CertificateTrustManager` and offer its actions to callers, for the
 * most part as requests that can be aborted. Callers of `createCertificateTrustApi` wait for
 * readiness themselves, while `confirmServer` does that wait on its own before it starts its
 * check.
 */
import { reaction, when } from 'mobx';

import type { AbortableRequest } from '@pelora/async';
import {
  hasCertificateChangedError,
  hasCertificateOutOfDateError,
  hasCertificateTrustDeclinedError,
  type CertificateTrustApi,
  type CertificateTrustCoreApi,
  type CertificateTrustManager,
  type CertificateTrustServerApi,
} from '@pelora/auth-service';
import { isAbortedOrCanceled } from '@pelora/fetch-json';
import type { ShellApi } from '@pelora/shell-bridge';
import type { ServerApi } from '@pelora/vcs-api';

import { runOperationAsRequest, type Notificator } from '../../shared';
import type { ConnectionSettings } from '../contracts';

export function createCertificateTrustCoreApi(
  notificator: Notificator,
  settings: ConnectionSettings,
): CertificateTrustCoreApi {
  const { failedToSaveServerCertificateTrust: failedToSave, serverCertificateChanged } =
    notificator.connection.notifications;
  const { confirmUntrustedCertificate, confirmChangedCertificate } = notificator.uncontrolled.serverCertificate;
  return {
    hideAllNotifications() {
      void failedToSave.hide();
      void serverCertificateChanged.hide();
    },
    showFailedToSaveCertificateTrust: () => void failedToSave.show(),
    // The caller doesn't say which of the two dialogs is open, so both are told to hide.
    hideSslCertificateConfirmation() {
      void confirmUntrustedCertificate.hide();
      void confirmChangedCertificate.hide();
    },
    // `isSuspicious` picks the dialog and is taken out of what the dialog gets: true opens the one
    // for a changed certificate, false the one for an untrusted certificate.
    showSslCertificateConfirmation: ({ isSuspicious, ...certificate }) =>
      (isSuspicious ? confirmChangedCertificate : confirmUntrustedCertificate).show(certificate),
    getCurrentServer: () => settings.sipServerUrl,
    // A registered profile that isn't corporate counts even without entered credentials. Two
    // profiles on one server give its address twice.
    getLoginServers: () =>
      settings
        .getConnectionProfiles()
        // A provided one that still lacks its password has never signed in.
        .filter((profile) => profile.isRegisteredUser && (profile.isEnteredCredentials || !profile.isCorporateProfile))
        .map(({ sipServerUrl }) => sipServerUrl),
    // `map` builds a new array on every run, so under MobX's default comparison the listener hears
    // of a rerun even if the ids are the same. An `equals` in `options` can change that. The
    // caller gets the disposer and has to end the subscription with it.
    subscribeProfileIds: (listener, options) =>
      reaction(
        () => settings.getConnectionProfiles().map(({ uuid }) => uuid),
        (profileIds) => listener(profileIds),
        options,
      ),
  };
}

export function createCertificateTrustServerApi(
  shellApi: Pick<ShellApi, 'requestServerSslCertificateCheck' | 'sendCertificateConfirmation'>,
  serverApi: Pick<ServerApi, 'getParametersRequestServerIp'>,
): CertificateTrustServerApi {
  return {
    // The URL is the one built for the server's address request, so the certificate that gets
    // checked belongs to the endpoint that the request talks to.
    checkSslCertificate: ({ serverUrl }) =>
      shellApi.requestServerSslCertificateCheck({
        requestUrl: serverApi.getParametersRequestServerIp({ serverUrl }).url,
      }),
    sendCertificateConfirmation: (confirmation) => shellApi.sendCertificateConfirmation(confirmation),
  };
}

export function createCertificateTrustApi({
  state,
  executableActions: actions,
}: CertificateTrustManager): CertificateTrustApi {
  return {
    waitUntilReady: () => when(state.hasReady),
    confirmProfileCertificate: (profile) => runOperationAsRequest(actions.checkProfileSslCertificate, profile),
    verifyProfileCertificate: (profile) => runOperationAsRequest(actions.checkSslCertificate, profile),
    confirmServerCertificate: (server) => runOperationAsRequest(actions.checkDraftSslCertificate, server),
    rememberConfirmedCertificate: (profile) => actions.commitDraftCertificate.execute(profile),
  };
}

/**
 * The errors that must stop a call. An error left out of this list is swallowed by
 * `ignoreTrouble`, and the call then goes ahead.
 */
const isRefusal = (error: unknown) =>
  hasCertificateTrustDeclinedError(error) ||
  hasCertificateChangedError(error) ||
  // The browser would refuse it too, and not say why.
  hasCertificateOutOfDateError(error) ||
  isAbortedOrCanceled(error);

function ignoreTrouble(error: unknown): void {
  // Returning without a throw turns the rejected promise into a fulfilled one.
  if (isRefusal(error)) throw error;
}

/** For a call to a server that may have no profile. Only a refusal ends it: what else is wrong, the call itself tells. */
export function createServerTrust(
  { state, executableActions: actions }: CertificateTrustManager,
  settings: Pick<ConnectionSettings, 'currentProfileId'>,
) {
  return {
    confirmServer({ serverUrl }: { serverUrl: string }): AbortableRequest<void> {
      // Created outside `confirm` so that `abort` can reach it: a wait that is cancelled rejects,
      // and the check after it isn't started.
      const becomingReady = when(state.hasReady);
      let check: AbortableRequest<void> | undefined;
      const confirm = async () => {
        await becomingReady;
        // Read after the wait, so the check runs for the profile that is current by then, not for
        // the one at the time of the call.
        const profileId = settings.currentProfileId ?? '';
        check = runOperationAsRequest(actions.checkSessionSslCertificate, { profileId, serverUrl });
        await check.promise;
      };
      return {
        promise: confirm().catch(ignoreTrouble),
        abort() {
          // Until `check` is assigned, the wait is all there is to cancel. Once the wait is over,
          // this line has no effect and the abort goes to the check.
          becomingReady.cancel();
          check?.abort();
        },
      };
    },
  };
}
