import { createAbortableRequest, createCancelError, type AbortableRequest } from '@pelora/async';
import {
  hasCertificateOutOfDateError,
  hasCertificateTrustDeclinedError,
  type CertificateTrustApi,
} from '@pelora/auth-service';
import { isAbortedOrCanceled, saysNothing } from '@pelora/fetch-json';
import type { ServerApi } from '@pelora/vcs-api';

import { createServerValidatorStore, type ServerIpApi } from './createServerValidatorStore';

export const CHECK_AUTH_API_URL = '/auth/ws';

export type ProfileCheckPorts = {
  serverApi: ServerIpApi & Pick<ServerApi, 'checkAuth'>;
  certificateTrustApi: Omit<CertificateTrustApi, 'confirmProfileCertificate' | 'waitUntilReady'> & {
    clearDraftCertificate(): void;
  };
};

export type CheckedProfile = {
  /** Of a stored profile, whose trust in a certificate may spare the question. */
  profileId?: string;
  serverUrl: string;
  account?: { name: string; password: string };
};

/** Which of the checks a profile has failed. */
export class ProfileCheckError extends Error {
  constructor(
    readonly reason: 'certificate' | 'outdatedCertificate' | 'address' | 'server' | 'login',
    cause: unknown,
  ) {
    super(`Profile check failed: ${reason}`, { cause });
  }
}

type Wait = <Value>(request: AbortableRequest<Value>) => Promise<Value>;

/** What one form does before it stores a profile: the server's certificate, then its address, then the login. */
export class ProfileChecks {
  private readonly serverValidator;
  /** The server whose certificate the user has accepted in this form: a mistyped password doesn't ask again. */
  private confirmedServerUrl?: string;

  constructor(private readonly ports: ProfileCheckPorts) {
    this.serverValidator = createServerValidatorStore(ports);
  }

  /** Gives the function to call with the profile's id once it is stored: the profile then keeps the confirmed trust. */
  run(profile: CheckedProfile): AbortableRequest<(profileId: string) => void> {
    let running: AbortableRequest<unknown> | undefined;
    let isAborted = false;
    const wait: Wait = async (request) => {
      running = request;
      const value = await request.promise;
      if (isAborted) throw createCancelError();
      return value;
    };
    const { promise, abort } = createAbortableRequest(() => this.check(profile, wait));
    return {
      promise,
      abort() {
        isAborted = true;
        abort();
        running?.abort();
      },
    };
  }

  destroy(): void {
    this.serverValidator.destroy();
    this.ports.certificateTrustApi.clearDraftCertificate();
  }

  private async check(profile: CheckedProfile, wait: Wait) {
    const { serverUrl, account } = profile;
    const { serverApi, certificateTrustApi } = this.ports;
    const isTrusted = await this.hasTrust(profile, wait);
    const blamed = isTrusted ? 'address' : await this.confirmCertificate(serverUrl, wait);
    await wait(this.checkAddress(serverUrl)).catch((error: unknown) => {
      this.confirmedServerUrl = undefined;
      failAs(blamed)(error);
    });
    if (account) {
      await wait(serverApi.checkAuth({ CHECK_AUTH_API_URL })({ serverUrl, ...account })).catch((error: unknown) =>
        failAs(saysNothing(error) ? 'server' : 'login')(error),
      );
    }
    return (profileId: string) => {
      // Without a new verdict this would make the profile forget the trust that it has.
      if (!isTrusted && this.confirmedServerUrl === serverUrl)
        certificateTrustApi.rememberConfirmedCertificate({ profileId, serverUrl });
      this.confirmedServerUrl = undefined;
    };
  }

  private async hasTrust({ profileId, serverUrl }: CheckedProfile, wait: Wait): Promise<boolean> {
    if (profileId === undefined) return false;
    try {
      await wait(this.ports.certificateTrustApi.verifyProfileCertificate({ profileId, serverUrl }));
      return true;
    } catch (error) {
      if (isAbortedOrCanceled(error)) throw error;
      return false;
    }
  }

  /** Gives what is to blame if the address then fails. */
  private async confirmCertificate(serverUrl: string, wait: Wait): Promise<ProfileCheckError['reason']> {
    if (this.confirmedServerUrl === serverUrl) return 'address';
    this.confirmedServerUrl = undefined;
    try {
      await wait(this.ports.certificateTrustApi.confirmServerCertificate({ serverUrl }));
      this.confirmedServerUrl = serverUrl;
    } catch (error) {
      // After any other failure the address decides: the probe also rejects a server that it can't reach.
      if (isAbortedOrCanceled(error) || hasCertificateTrustDeclinedError(error)) failAs('certificate')(error);
      if (hasCertificateOutOfDateError(error)) return 'outdatedCertificate';
    }
    return 'address';
  }

  private checkAddress(serverUrl: string): AbortableRequest<unknown> {
    const { validateServer } = this.serverValidator.executableActions;
    return {
      promise: new Promise((onSuccess, onError) => {
        validateServer.execute({ serverUrl }, { onSuccess, onError, onCanceled: onError });
      }),
      abort: () => validateServer.cancel(),
    };
  }
}

const failAs =
  (reason: ProfileCheckError['reason']) =>
  (error: unknown): never => {
    throw isAbortedOrCanceled(error) ? error : new ProfileCheckError(reason, error);
  };
