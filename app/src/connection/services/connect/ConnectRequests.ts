/*
 * Opens connections in three ways: from the profile, from parameters that a caller builds, and
 * through the connector's automatic mode. The first two meet in nativeConnectRequester, which
 * remembers the running request so that a cancel also reaches the building of its parameters. The
 * automatic mode runs its starts through a stack and marks them with ids, since a start that has
 * already begun can only be stopped by its own check. A call uses both: one plain connect, then
 * the automatic mode takes over.
 */
import { CancelableRequest, stackPromises, type AbortableRequest } from '@pelora/async';
import { OperationRelevance } from '@pelora/framework';
import { noop } from '@pelora/utils';
import type { ConnectionParameters, SipConnectorFacade } from '@pelora/voxlane';

import type { ConnectRequestParameters, ConnectResult } from '../../contracts';
import type { ConnectionStateConfiguration } from '../../ports';
import { ConnectParametersRequester } from './ConnectParametersRequester';
import { LdapConnectionService } from './LdapConnectionService';
import type { BuilderInputs } from './ParametersBuilder';

export type ConnectionRequest = {
  getParameters: () => Promise<ConnectionParameters>;
  /**
   * Must stop the work begun by getParameters, because cancelling the connect alone doesn't reach
   * it.
   */
  cancelParameters: () => void;
  hasReadyForConnection?: () => boolean;
};

type Inputs = BuilderInputs & {
  facade: SipConnectorFacade;
  configuration: ConnectionStateConfiguration;
  isScreencast: boolean;
};

/** Opens the connection: once on request, or again and again by itself. */
export class ConnectRequests {
  private readonly ldapConnectionService: LdapConnectionService | undefined;
  private readonly connectParametersRequester: ConnectParametersRequester;
  private readonly autoConnectParametersRequester: ConnectParametersRequester;
  private readonly autoConnectStack = stackPromises();
  private readonly autoConnectStarts = new OperationRelevance();
  /** What the automatic connection was started with, until it is stopped. */
  private autoConnect: { conference?: string } | undefined;
  private activeConnectionRequest: ConnectionRequest | undefined;

  private readonly nativeConnectRequester = new CancelableRequest(
    async (request: ConnectionRequest) => {
      this.activeConnectionRequest = request;
      try {
        const { getParameters, hasReadyForConnection } = request;
        return await this.inputs.facade.connectToServer(getParameters, { hasReadyForConnection });
      } finally {
        // A newer request may have taken the field meanwhile. If A ends after B has begun, A must
        // not clear B, or a cancel could no longer reach B's parameters.
        if (this.activeConnectionRequest === request) this.activeConnectionRequest = undefined;
      }
    },
    {
      afterCancelRequest: () => {
        // Cleared before the call, so a cancel that comes in again from cancelParameters finds
        // nothing to cancel twice.
        const request = this.activeConnectionRequest;
        this.activeConnectionRequest = undefined;
        request?.cancelParameters();
      },
    },
  );

  /**
   * A layer over the native requester: it turns a profile into a ConnectionRequest and passes its
   * own cancel down.
   */
  private readonly connectRequester = new CancelableRequest(
    (parameters: ConnectRequestParameters): Promise<ConnectResult> =>
      this.nativeConnectRequester.request({
        getParameters: () => this.connectParametersRequester.request(parameters),
        cancelParameters: () => this.connectParametersRequester.cancelRequest(),
        hasReadyForConnection: this.inputs.configuration.hasReadyForConnection,
      }),
    { moduleName: 'connectToServer', afterCancelRequest: () => this.nativeConnectRequester.cancelRequest() },
  );

  constructor(private readonly inputs: Inputs) {
    const { isScreencast, options, serverApi } = inputs;
    const ldapConnectionService = isScreencast ? new LdapConnectionService({ options, serverApi }) : undefined;
    this.ldapConnectionService = ldapConnectionService;
    this.connectParametersRequester = new ConnectParametersRequester({ ldapConnectionService, options, serverApi });
    // A screencast gets two requesters over one directory service. Otherwise both fields hold the
    // same requester, which cancelAutoConnect has to respect.
    this.autoConnectParametersRequester = isScreencast
      ? new ConnectParametersRequester({ ldapConnectionService, options, serverApi })
      : this.connectParametersRequester;
  }

  connect(parameters?: ConnectRequestParameters): AbortableRequest<ConnectResult> {
    const promise = this.connectRequester.request(parameters ?? this.inputs.configuration.getConnectionParameters());
    return { promise, abort: () => this.connectRequester.cancelRequest() };
  }

  connectWithParameters(request: ConnectionRequest): AbortableRequest<ConnectResult> {
    return {
      promise: this.nativeConnectRequester.request(request),
      abort: () => {
        // An abort kept from an earlier request does nothing once another one is running.
        if (this.activeConnectionRequest === request) this.nativeConnectRequester.cancelRequest();
      },
    };
  }

  /** Connects, so that a failure reaches the caller, and then hands the connection over to the automatic one. */
  async connectForCall(conference: string, checkCancellation: () => void): Promise<void> {
    const parameters = this.inputs.configuration.getConnectionParameters();
    await this.connectRequester.request(this.inputs.isScreencast ? { ...parameters, conference } : parameters);
    // Without this check, a cancel during the connect would still start the automatic mode. The
    // one at the end covers the second wait.
    checkCancellation();
    await this.startAutoConnect(conference);
    checkCancellation();
  }

  /** Settles when the first attempts have come to an end. */
  async startAutoConnect(conference?: string): Promise<void> {
    const { facade, configuration } = this.inputs;
    const startId = this.autoConnectStarts.startOperation();
    // A function, not a value: the profile is read anew each time the connector asks. An undefined
    // conference is left out, as spreading it would overwrite the configured one.
    const getParameters = () =>
      this.autoConnectParametersRequester.request({
        ...configuration.getConnectionParameters(),
        ...(conference !== undefined && { conference }),
      });
    await this.autoConnectStack.run(async () => {
      // The previous automatic connection is stopped before the next begins, and a failure to stop
      // doesn't prevent the start.
      await facade.stopAutoConnect().catch(noop);
      // Stopping the stack doesn't reach a task that has begun.
      if (!this.autoConnectStarts.hasActive(startId)) return;
      // Set only once the start is known to be current. The object is there even without a
      // conference, so its presence alone tells that the automatic mode was started.
      this.autoConnect = { conference };
      await facade.startAutoConnect({
        getParameters,
        options: { hasReadyForConnection: configuration.hasReadyForConnection },
      });
    });
  }

  /** Not after a stop: the connector remembers its parameters, and would connect again. */
  restartAutoConnect(): void {
    // A true from restart() ends the method; a false leads to a full start with the remembered
    // conference.
    if (!this.autoConnect || this.inputs.facade.sipConnector.autoConnectorManager.restart()) return;
    // The connector drops a restart that follows another at once, and that one may have read the profile already.
    this.startAutoConnect(this.autoConnect.conference).catch(noop);
  }

  /** Ends the connection too, if it was the automatic one's. */
  async stopAutoConnect(): Promise<void> {
    // Cleared before the wait, so a restart that comes while the connector is stopping does
    // nothing.
    this.autoConnect = undefined;
    this.cancelAutoConnect();
    await this.inputs.facade.stopAutoConnect().catch(noop);
  }

  /**
   * Stops only starts under way. The remembered start stays, so restartAutoConnect keeps working.
   */
  cancelAutoConnect(): void {
    this.autoConnectStarts.cancelOperations();
    this.autoConnectStack.stop();
    // Outside a screencast this requester also serves the plain connect, whose request would be
    // cancelled along with it.
    if (this.inputs.isScreencast) this.autoConnectParametersRequester.cancelRequest();
  }

  cancelConnect(): void {
    // The second cancel is needed for connectWithParameters, which goes to the native requester
    // directly.
    this.connectRequester.cancelRequest();
    this.nativeConnectRequester.cancelRequest();
  }

  dispose(): void {
    this.cancelAutoConnect();
    this.cancelConnect();
    this.ldapConnectionService?.dispose();
  }
}
