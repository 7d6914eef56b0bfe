/*
 * Assembles one connection: the model, the ports, the services, the commands and the reactions go
 * into a framework store, and only the store's public API is handed out. Services are passed as
 * factories, because each one takes the context that holds the finished set.
 */
import { Store } from '@pelora/framework';

import { commandFactories } from './commands/commandFactories';
import type { ConnectionContext, ConnectionDependencies } from './context';
import type { ConnectionState } from './contracts';
import { ConnectionStateModel, type ConnectionStateSnapshot } from './model/ConnectionStateModel';
import { toConnectionStatePublicApi } from './model/toConnectionStatePublicApi';
import { reactionFactories } from './reactions/reactionFactories';
import { AudioMixSender } from './services/AudioMixSender';
import { GroupCallService } from './services/GroupCallService';
import { SipConnectionService, type ConnectionSetup } from './services/SipConnectionService';
import { TemporaryCallService } from './services/TemporaryCallService';

/**
 * The two kinds of connection differ only in `shouldDisconnectAfterCall` and in the ports that they are given. Execute
 * `shutdown` before `destroy`, which doesn't wait for the server.
 */
export function createConnectionState({
  dependencies,
  initialState,
  ...setup
}: ConnectionSetup & {
  dependencies: ConnectionDependencies;
  /**
   * When it is left out, the model starts from its defaults: default statuses, no number to call
   * and no group numbers.
   */
  initialState?: ConnectionStateSnapshot;
}): ConnectionState {
  return new Store(() => ConnectionStateModel.create(initialState), {
    dependencies,
    services: {
      audioMixSender: (context: ConnectionContext) => new AudioMixSender(context),
      groupCallService: (context: ConnectionContext) => new GroupCallService(context),
      // `setup` is whatever remains of the argument after the ports and the initial state are
      // taken out. Of the services only this one receives it, so a new setting there reaches the
      // others only if it is passed on.
      sipConnectionService: (context: ConnectionContext) => new SipConnectionService(context, setup),
      temporaryCallService: (context: ConnectionContext) => new TemporaryCallService(context),
    },
    executableActionFactories: commandFactories,
    reactions: reactionFactories,
    instanceToPublicAPI: toConnectionStatePublicApi,
  }).getPublicAPI();
}
