import { createDebugLogger, type DebugLogger } from '@pelora/features';
import type { ExecutableAction } from '@pelora/framework';

import { isCancellation, runCallMediaCommand } from '../../shared';
import type { CommonPorts } from '../ports';

/** Takes the failures that nobody waits for to the log and to `onError`. A cancellation is none. */
export class Reporter {
  readonly log: DebugLogger;

  constructor(
    private readonly port: Pick<CommonPorts, 'onError'>,
    loggerName: string,
    private readonly failureText: string,
  ) {
    this.log = createDebugLogger(loggerName);
  }

  readonly report = (error: unknown): void => {
    if (isCancellation(error)) return;
    this.log(this.failureText, error);
    this.port.onError?.(error);
  };

  attempt(step: () => void): void {
    try {
      step();
    } catch (error) {
      this.report(error);
    }
  }

  /** Executes the action at once, and doesn't wait for it. */
  fire<Parameters, Result>(action: ExecutableAction<Parameters, Result>, parameters: NoInfer<Parameters>): void {
    runCallMediaCommand(action, parameters).catch(this.report);
  }
}
