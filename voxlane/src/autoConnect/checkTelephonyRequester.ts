import { CancelableRequest } from '@pelora/async';
import { createIntervalRequester, type IntervalRequester } from '@pelora/timeout-requester';

import type { ConnectionManager } from '../connection/connectionManager';
import { resolveParameters, type ConnectionParametersSource } from '../connection/connectionParameters';

type Callbacks = { onSuccessRequest: () => void; onFailRequest: (error: unknown) => void };

/** Asks now and then whether the server answers at all, until it does. */
export class CheckTelephonyRequester {
  private requester: IntervalRequester<void, void> | undefined;
  private readonly parametersRequest = new CancelableRequest(resolveParameters);

  constructor(
    private readonly connectionManager: Pick<ConnectionManager, 'checkTelephony'>,
    private readonly checkInterval: number,
  ) {}

  /** The parameters are asked for at each check, since the server may have moved. */
  start(source: ConnectionParametersSource, { onSuccessRequest, onFailRequest }: Callbacks): void {
    this.stop();
    this.requester = createIntervalRequester<void, void>({
      request: async () => {
        const parameters = await this.parametersRequest.request(source);
        await this.connectionManager.checkTelephony(parameters);
      },
      requestInterval: this.checkInterval,
      isDontStopOnFail: true,
      onSuccess: () => {
        this.stop();
        onSuccessRequest();
      },
      onFail: onFailRequest,
    });
    this.requester.start();
  }

  /** A check under way ends unheard. */
  stop(): void {
    this.requester?.stop();
    this.requester = undefined;
    this.parametersRequest.cancelRequest();
  }
}
