/*
 * Starts a call by one of two routes, chosen by `shouldDisconnectAfterCall`: the temporary call
 * service when it is set, otherwise the connection service, which connects and calls in one
 * request.
 */
import type { AbortableRequest } from '@pelora/async';

import type { CallRequestParameters, CallResult } from '../contracts';
import { ConnectionStateCommand } from './ConnectionStateCommand';

export class ConnectAndCallCommand extends ConnectionStateCommand<CallRequestParameters, CallResult> {
  protected override initValidator(): void {
    this.validator = {
      // Refuses a run only on the temporary route, while a call start is in progress.
      isValid: () => {
        const { sipConnectionService, temporaryCallService } = this.services;
        return !(sipConnectionService.shouldDisconnectAfterCall && temporaryCallService.hasCallStartInProgress());
      },
    };
  }

  protected runCommand(parameters: CallRequestParameters): AbortableRequest<CallResult> {
    const { sipConnectionService, temporaryCallService } = this.services;
    return sipConnectionService.shouldDisconnectAfterCall
      ? temporaryCallService.startCall(parameters)
      : sipConnectionService.connectAndCallToServer(parameters);
  }
}
