/*
 * Holds what the parameter builders share: the conversion of a profile and a server address into
 * connector parameters, and a base class that runs a subclass's build through one
 * LatestRequestRunner. A subclass asks the server through the runner's stages and passes on the
 * check it was given, which is how a cancel gets into the middle of a build.
 */
import type { AbortableRequest } from '@pelora/async';
import { connectorTools, type ConnectionParameters } from '@pelora/voxlane';

import type { ConnectRequestParameters } from '../../contracts';
import { rejectAsDestroyed } from '../../failures';
import type { ConnectionStateOptions, ConnectionStateServerApi, ServerAddress } from '../../ports';
import { LatestRequestRunner } from './stagedRequests';

export type BuilderInputs = { options: ConnectionStateOptions; serverApi: ConnectionStateServerApi };

/** All that a connect needs but the credentials. */
export function toConnectionParameters(
  { displayName, sipServerUrl, isRegisteredUser }: ConnectRequestParameters,
  { ip, iceServers, remoteAddress, maxAvailableResolution, unified = false }: ServerAddress,
  options: ConnectionStateOptions,
): ConnectionParameters {
  // Credentials are left out even when register is true; the caller has to add them. A server that
  // doesn't say whether it is unified counts as not unified.
  return {
    displayName,
    sipServerUrl,
    sipServerIp: ip,
    iceServers,
    remoteAddress,
    maxAvailableResolution,
    register: isRegisteredUser,
    userAgent: connectorTools.getUserAgent({ ...options, isUnifiedSdpSemantic: unified }),
  };
}

/** Base of the builders that ask the server more than its address. */
export abstract class ParametersBuilder {
  protected readonly runner = new LatestRequestRunner();
  protected isDisposed = false;

  constructor(protected readonly inputs: BuilderInputs) {}

  request(parameters: ConnectRequestParameters): AbortableRequest<ConnectionParameters> {
    // Rejects through the returned request instead of throwing, so callers handle one kind of
    // failure.
    if (this.isDisposed) return rejectAsDestroyed();
    return this.runner.start((own, check) => this.build(own, check), parameters);
  }

  cancelRequest(): void {
    this.runner.cancel();
  }

  dispose(): void {
    // Set before the cancel, so a request made in reaction to it is already turned away.
    this.isDisposed = true;
    this.cancelRequest();
  }

  protected requestAddress(sipServerUrl: string, checkCancellation: () => void): Promise<ServerAddress> {
    return this.runner.requestStage(() => this.inputs.serverApi.requestSipServerIp(sipServerUrl), checkCancellation);
  }

  protected abstract build(
    parameters: ConnectRequestParameters,
    checkCancellation: () => void,
  ): Promise<ConnectionParameters>;
}
