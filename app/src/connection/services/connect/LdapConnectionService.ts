/*
 * Requests the server's address, then has the login checked, and joins the two. What the directory
 * returns takes precedence over what was entered.
 */
import type { ConnectionParameters } from '@pelora/voxlane';

import type { ConnectRequestParameters } from '../../contracts';
import { ParametersBuilder, toConnectionParameters } from './ParametersBuilder';

/** Builds the parameters of a screencast, whose login is first checked against the server's directory. */
export class LdapConnectionService extends ParametersBuilder {
  protected async build(parameters: ConnectRequestParameters, check: () => void): Promise<ConnectionParameters> {
    const address = await this.requestAddress(parameters.sipServerUrl, check);
    const entry = await this.lookUp(parameters, check);
    // An empty value falls back as well as a missing one: name '1001' with password '' gives
    // '1001' and the entered password.
    return {
      ...toConnectionParameters(parameters, address, this.inputs.options),
      user: entry?.name || parameters.user,
      password: entry?.password || parameters.password,
    };
  }

  private async lookUp(parameters: ConnectRequestParameters, check: () => void) {
    const { isRegisteredUser, user: name, password, sipServerUrl: serverUrl } = parameters;
    // A guest or an incomplete login skips the check and keeps the entered values.
    if (!isRegisteredUser || !name || !password) return undefined;
    const { serverApi } = this.inputs;
    try {
      return await this.runner.requestStage(() => serverApi.checkAuth({ name, password, serverUrl }), check);
    } catch (error) {
      // Throws first if the request was cancelled, so a cancel isn't shown as a refused login.
      check();
      throw serverApi.createLdapForbiddenError?.() ?? error;
    }
  }
}
