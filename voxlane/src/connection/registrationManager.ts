import { createCancelError } from '@pelora/async';
import type { UA } from '@pelora/telvon';

import type { ConnectionEvents } from '../bus/connectionEvents';
import type { EventSource } from '../bus/eventSet';
import { createConnectorLogger } from '../logger';

const log = createConnectorLogger('ConnectionManager: RegistrationManager');

/** Tells the server where the account can be reached, or that it no longer can. */
export class RegistrationManager {
  constructor(
    private readonly events: EventSource<ConnectionEvents>,
    private readonly getUaProtected: () => UA,
  ) {}

  /** A disconnect cancels it, since the answer may then never come. */
  register(): Promise<void> {
    return new Promise((resolve, reject) => {
      const userAgent = this.getUaProtected();
      this.events.onceRace(['registered', 'registrationFailed', 'disconnecting'], (event, name) => {
        if (name === 'registered') resolve();
        else reject(name === 'disconnecting' ? createCancelError('RegistrationManager') : event);
      });
      userAgent.register();
    });
  }

  async unregister(): Promise<void> {
    const userAgent = this.getUaProtected();
    const unregistered = this.events.wait('unregistered');
    userAgent.unregister();
    await unregistered;
  }

  /** Registers anew, whatever becomes of the old registration. */
  async tryRegister(): Promise<void> {
    try {
      await this.unregister();
    } catch (error) {
      log('tryRegister', error);
    }
    await this.register();
  }

  /** Tells how the registration of a starting user agent ends. Returns what stops the listening. */
  subscribeToStartEvents(onRegistered: () => void, onFailure: (failure: unknown) => void): () => void {
    return this.events.onRace(['registered', 'registrationFailed', 'disconnected'], (event, name) => {
      if (name === 'registered') onRegistered();
      else onFailure(event);
    });
  }
}
