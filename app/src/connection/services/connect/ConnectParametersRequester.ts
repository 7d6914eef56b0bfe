/*
 * Turns a profile into the parameters for the connector. With a directory service the whole job
 * goes to that service; otherwise the credentials are checked, the server's address is requested,
 * and the two are joined. Both paths run through restarting requesters, and a cancel reaches both.
 */
import type { ConnectionParameters } from '@pelora/voxlane';

import type { ConnectRequestParameters } from '../../contracts';
import type { LdapConnectionService } from './LdapConnectionService';
import { toConnectionParameters, type BuilderInputs } from './ParametersBuilder';
import { createRestartingRequester } from './stagedRequests';

/** Joins what the profile gives and what the server says of itself. A newer request always wins over an older one. */
export class ConnectParametersRequester {
  private readonly addressRequester;
  private readonly directoryRequester;

  constructor(private readonly inputs: BuilderInputs & { ldapConnectionService?: LdapConnectionService }) {
    const { serverApi, ldapConnectionService: directory } = inputs;
    this.addressRequester = createRestartingRequester((url: string) => serverApi.requestSipServerIp(url));
    this.directoryRequester =
      directory && createRestartingRequester((parameters: ConnectRequestParameters) => directory.request(parameters));
  }

  async request(parameters: ConnectRequestParameters): Promise<ConnectionParameters> {
    if (this.directoryRequester) return this.directoryRequester.request(parameters);
    const { isRegisteredUser, user, password, sipServerUrl } = parameters;
    // Checked before the server is asked: user 'ann' with an empty password fails here. A guest
    // passes without either.
    if (isRegisteredUser && !(user && password)) throw new Error('Not enough data to connect: telephony credentials');
    const address = await this.addressRequester.request(sipServerUrl);
    // The credentials are added only for a registered user; for a guest the spread adds nothing.
    return {
      ...toConnectionParameters(parameters, address, this.inputs.options),
      ...(isRegisteredUser && { user, password }),
    };
  }

  cancelRequest(): void {
    this.directoryRequester?.cancelRequest();
    this.addressRequester.cancelRequest();
  }
}
