import { StoreReaction } from '@pelora/framework';

import type { ConnectionContext, ConnectionServices } from '../context';
import type { ConnectionStateInstance } from '../model/ConnectionStateModel';
import type { ConnectionStateCoreApi } from '../ports';
import type { SipConnectionService } from '../services/SipConnectionService';

/** What a reaction works with. */
export type ReactionScope = ConnectionServices & {
  model: ConnectionStateInstance;
  sip: SipConnectionService;
  coreApi: ConnectionStateCoreApi;
  /** Hands over the end of something that was started; the ends run in this order when the reaction stops. */
  own: (dispose: () => void) => void;
  /** False once the reaction has stopped: outcomes that come later are dropped. */
  isAlive: () => boolean;
};

class ScopedReaction extends StoreReaction<ConnectionContext> {
  constructor(
    context: ConnectionContext,
    private readonly begin: (scope: ReactionScope) => void,
  ) {
    super(context);
  }

  protected run(): () => void {
    const relevance = this.createOperationRelevance();
    const operationId = relevance.startOperation();
    this.begin({
      ...this.services,
      model: this.instance,
      sip: this.services.sipConnectionService,
      coreApi: this.dependencies.coreApi,
      own: (dispose) => void this.addDisposer(dispose),
      isAlive: () => relevance.hasActive(operationId),
    });
    return () => {};
  }
}

/** A reaction that reaches the outside through one port, and does nothing at all where that isn't given. */
export function defineReaction<Port>(
  selectPort: (coreApi: ConnectionStateCoreApi) => Port | undefined,
  begin: (port: Port, scope: ReactionScope) => void,
) {
  return (context: ConnectionContext) =>
    new ScopedReaction(context, (scope) => {
      const port = selectPort(scope.coreApi);
      if (port) begin(port, scope);
    });
}

/** Hands a failure of `work` to the port, unless nobody cares about that work any more. */
export function reportFailure(
  work: Promise<unknown>,
  port: { onError?: (error: unknown) => void },
  isWanted: () => boolean,
): Promise<unknown> {
  return work.catch((error: unknown) => {
    if (isWanted()) port.onError?.(error);
  });
}
