/*
 * Sends dial tones through the SIP facade, and lets promise callers use the command through
 * `request`, which translates the success, error and cancel callbacks of `execute` into one
 * promise.
 */
import { createAbortableRequest, createCancelError, type AbortableRequest } from '@pelora/async';

import type { DialToneCommand } from '../contracts';
import { ConnectionStateCommand } from './ConnectionStateCommand';

export class SendDialToneCommand extends ConnectionStateCommand<string | number> implements DialToneCommand {
  /** For callers that work with promises. A later run is never cancelled by the abort of an earlier one. */
  readonly request = (tones: string | number): AbortableRequest<void> => {
    // `cancel` takes no run to cancel and acts on the command as a whole, so each outcome clears
    // this flag before it settles the promise.
    let isPending = true;
    const promise = new Promise<void>((resolve, reject) => {
      const fail = (error: unknown) => {
        isPending = false;
        reject(error);
      };
      this.execute(tones, {
        onSuccess() {
          isPending = false;
          resolve();
        },
        onError: fail,
        onCanceled: () => fail(createCancelError('sendDialTone')),
      });
    });
    return { promise, abort: () => isPending && this.cancel() };
  };

  protected runCommand(tones: string | number): AbortableRequest<void> {
    return createAbortableRequest(() => this.services.sipConnectionService.facade.sendDTMF(tones));
  }
}
