import { reaction } from 'mobx';

import type {
  CertificateTrustApi,
  CertificateTrustCoreApi,
  CertificateTrustManager,
  CertificateTrustServerApi,
} from '@pelora/auth-service';
import type { ShellApi } from '@pelora/shell-bridge';
import type { ServerApi } from '@pelora/vcs-api';

import { runOperationAsRequest, type Notificator } from '../../shared';
import type { ConnectionSettings } from '../contracts';

export function createCertificateTrustCoreApi(
  notificator: Notificator,
  settings: ConnectionSettings,
): CertificateTrustCoreApi {
  const failedToSave = notificator.connection.notifications.failedToSaveServerCertificateTrust;
  const question = notificator.uncontrolled.serverCertificate.confirmUntrustedCertificate;
  return {
    hideAllNotifications: () => void failedToSave.hide(),
    showFailedToSaveCertificateTrust: () => void failedToSave.show(),
    hideSslCertificateConfirmation: () => void question.hide(),
    showSslCertificateConfirmation: ({ serverUrl }) => question.show({ serverUrl }),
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
    checkSslCertificate: ({ serverUrl }) =>
      shellApi.requestServerSslCertificateCheck({
        requestUrl: serverApi.getParametersRequestServerIp({ serverUrl }).url,
      }),
    sendCertificateConfirmation: (confirmation) => shellApi.sendCertificateConfirmation(confirmation),
  };
}

export function createCertificateTrustApi({
  executableActions: actions,
}: CertificateTrustManager): CertificateTrustApi {
  return {
    confirmProfileCertificate: (profile) => runOperationAsRequest(actions.checkProfileSslCertificate, profile),
    verifyProfileCertificate: (profile) => runOperationAsRequest(actions.checkSslCertificate, profile),
    confirmServerCertificate: (server) => runOperationAsRequest(actions.checkDraftSslCertificate, server),
    rememberConfirmedCertificate: (profile) => actions.commitDraftCertificate.execute(profile),
  };
}
