import { TimeoutRequester } from '@pelora/timeout-requester';

import { hasCertificateTrustDeclinedError } from '../certificates/CertificateTrustError';
import type { AuthorizationProfile, RefreshableRegularToken, RegularToken } from '../contracts';
import type { AuthorizationOperation } from '../registries/OperationRegistry';
import { log, type FlowContext } from './flowContext';

const SERVER_AVAILABILITY_POLLING_INTERVAL = 30_000;

export type AvailabilityContinuation = {
  operation: AuthorizationOperation;
  /** With it, each attempt first has the certificate confirmed; if the user declines, the machine keeps this token. */
  certificateCheckToken?: RefreshableRegularToken;
  /** The rest of the flow. */
  onServerAvailable(): Promise<void>;
};

/** After a restart nothing has shown yet that the identity provider's certificate is still the trusted one. */
export const shouldCheckCertificate = ({ strategy }: AuthorizationProfile, { exist }: RegularToken): boolean =>
  strategy === 'oauth' && exist === 'refreshOnly';

/** Holds a flow until its server answers. */
export class ServerWait {
  constructor(private readonly context: FlowContext) {}

  /** Ends with the flow if the server answers at once. Otherwise it ends when the polling has begun. */
  async checkServerAvailability(continuation: AvailabilityContinuation, onUnavailable: () => void): Promise<void> {
    const isAvailable = await this.#attempt(continuation);
    if (!continuation.operation.isCurrent) return;
    if (isAvailable) {
      await continuation.onServerAvailable();
    } else {
      onUnavailable();
      this.startServerAvailabilityPolling(continuation);
    }
  }

  startServerAvailabilityPolling(continuation: AvailabilityContinuation, { pausesFirst = false } = {}): void {
    const { operation } = continuation;
    const timer = new TimeoutRequester();
    const pause = () => timer.request(() => void poll(), SERVER_AVAILABILITY_POLLING_INTERVAL);
    const poll = async () => {
      const isAvailable = await this.#attempt(continuation);
      if (!operation.isCurrent) return;
      if (isAvailable)
        await continuation.onServerAvailable().catch((error: unknown) => log('onServerAvailable failed', error));
      else pause();
    };
    if (!operation.isCurrent) return;
    operation.addCancelable(() => timer.cancelRequest());
    if (pausesFirst) pause();
    else void poll();
  }

  /** A certificate that can't be probed, or is rejected outright, counts as a server that is away. */
  async #attempt({ operation, certificateCheckToken }: AvailabilityContinuation): Promise<boolean> {
    const { serverApi, model } = this.context;
    try {
      await serverApi.waitUntilReady();
      if (certificateCheckToken && operation.isCurrent) {
        const check = serverApi.checkCertificateTrust(operation.profile);
        const release = operation.addCancelable(() => check.abort());
        await check.promise.finally(release);
      }
      if (!operation.isCurrent) return false;
      await serverApi.checkAvailability(operation.profile);
      return true;
    } catch (error) {
      log('checkServerAvailability failed', error);
      if (certificateCheckToken && operation.isCurrent && hasCertificateTrustDeclinedError(error)) {
        operation.stop();
        model.send({ type: 'CERTIFICATE_CHECK_FAILED', regular: certificateCheckToken });
      }
      return false;
    }
  }
}
