import type { SipConnectorFacade } from '@pelora/voxlane';

import type { FacadeSubscriber } from '../contracts';
import { runCleanup } from '../failures';

/** Hands a connection's facade to those outside who listen to the connector themselves. */
export class LegacyFacadeBridge {
  constructor(private readonly subscribers: readonly FacadeSubscriber[]) {}

  /** All or none: a subscriber that throws undoes those before it. */
  attach(facade: SipConnectorFacade): () => void {
    const attached: (() => void)[] = [];
    const detach = () => runCleanup(...attached.splice(0).toReversed());
    try {
      for (const subscribe of this.subscribers) attached.push(subscribe(facade));
    } catch (error) {
      detach();
      throw error;
    }
    return detach;
  }
}
