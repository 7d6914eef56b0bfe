import { stackPromises } from '@pelora/async';

import type { ConnectionManager } from './connectionManager';
import type { ConnectionConfiguration } from './connectionParameters';

/**
 * Connects one after the other. A connect that a newer one overtakes before it began is left out, and its caller learns
 * that it is "not actual".
 */
export class ConnectionQueueManager {
  private readonly connects = stackPromises<ConnectionConfiguration>({ noRunIsNotActual: true });

  constructor(private readonly connectionManager: Pick<ConnectionManager, 'connect' | 'disconnect'>) {}

  connect = (...parameters: Parameters<ConnectionManager['connect']>): Promise<ConnectionConfiguration> =>
    this.connects.run(() => this.connectionManager.connect(...parameters));

  /** Doesn't wait for a running connect, but cancels it. */
  disconnect = (): Promise<void> => {
    this.stop();
    return this.connectionManager.disconnect();
  };

  stop(): void {
    this.connects.stop();
  }
}
