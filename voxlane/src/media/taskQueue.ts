import { stackPromises } from '@pelora/async';

import { createConnectorLogger } from '../logger';
import {
  type OnSetParameters,
  type SenderEncoding,
  setEncodingsToSender,
  type SetParametersResult,
} from './senderParameters';

const log = createConnectorLogger('TaskQueue');

/** Runs changes one after the other. Of those that wait, only the newest still matters. */
class TaskQueue {
  private readonly tasks = stackPromises({ noRunIsNotActual: true });

  /** Never rejects: gives nothing for a task that failed or was followed by a newer one. */
  async add<Result>(task: () => Promise<Result>): Promise<Result | undefined> {
    try {
      return await this.tasks.run(task);
    } catch (error) {
      log('TaskQueue: error', error);
      return undefined;
    }
  }

  stop(): void {
    this.tasks.stop();
  }
}

/** Changes to one sender must not overlap: the browser refuses parameters that were read before the last change. */
export class QueuedParametersSetter {
  private readonly queue = new TaskQueue();

  constructor(private readonly onSetParameters?: OnSetParameters) {}

  setEncodingsToSender(sender: RTCRtpSender, encoding: SenderEncoding): Promise<SetParametersResult | undefined> {
    return this.queue.add(() => setEncodingsToSender(sender, encoding, this.onSetParameters));
  }

  stop(): void {
    this.queue.stop();
  }
}
