import type { UA, URI } from '@pelora/telvon';

import type { ConnectionParameters } from './connectionParameters';
import type { UAFactory } from './uaFactory';

const PING_TIMEOUT = 10_000;

export type TelephonyParameters = Pick<
  ConnectionParameters,
  'userAgent' | 'displayName' | 'sipServerIp' | 'sipServerUrl' | 'remoteAddress' | 'extraHeaders'
>;

/** Questions to the server outside any call. */
export class SipOperations {
  constructor(
    private readonly factory: UAFactory,
    private readonly getUaProtected: () => UA,
  ) {}

  /** Resolves when the target has answered that it is there. Without `timeout`, the user agent's patience decides. */
  async sendOptions(
    target: string | URI,
    body?: string,
    extraHeaders?: readonly string[],
    timeout?: number,
  ): Promise<void> {
    const userAgent = this.getUaProtected();
    await new Promise<void>((resolve, reject) => {
      userAgent.sendOptions(target, body, {
        extraHeaders,
        timeout,
        eventHandlers: { succeeded: () => resolve(), failed: reject },
      });
    });
  }

  /** Asks for the own address, which the server answers itself. */
  async ping(body?: string, extraHeaders?: readonly string[]): Promise<void> {
    await this.sendOptions(this.getUaProtected().configuration.uri, body, extraHeaders, PING_TIMEOUT);
  }

  /** Connects as a stranger, beside the connection there may be, and leaves at once. */
  async checkTelephony(parameters: TelephonyParameters): Promise<void> {
    const { userAgent, displayName, sipServerIp, sipServerUrl, remoteAddress, extraHeaders } = parameters;
    const { configuration } = this.factory.createConfiguration({ userAgent, displayName, sipServerIp, sipServerUrl });
    const visitor = this.factory.createUA({ ...configuration, remoteAddress, extraHeaders });
    await new Promise<void>((resolve, reject) => {
      visitor.once('disconnected', () => {
        // Left alone, it would try again for ever.
        visitor.removeAllListeners();
        visitor.stop();
        reject(new Error('Telephony is not available'));
      });
      visitor.once('connected', () => {
        visitor.removeAllListeners();
        visitor.once('disconnected', () => resolve());
        visitor.stop();
      });
      visitor.start();
    });
  }
}
