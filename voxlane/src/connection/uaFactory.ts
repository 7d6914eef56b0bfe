/*
 * Checks connection parameters, turns them into options for a user agent, and builds the agent
 * from these. `createUAWithConfiguration` does it all for the real connection and forwards the
 * agent's events. `SipOperations.checkTelephony` calls the two inner steps itself, so its
 * visitor's events stay off the connection's bus. No agent is started here; that is left to the
 * caller.
 */
import type { UA, UserAgentOptions } from '@pelora/telvon';

import { USER_AGENT_EVENT_NAMES, type ConnectionEvents, type UserAgentEvents } from '../bus/connectionEvents';
import type { EventSet } from '../bus/eventSet';
import type { ServerSocket, Telvon } from '../telvon';
import type { ConnectionParameters } from './connectionParameters';

/** Turns a user into the SIP address that this connection's server knows. */
export type UriBuilder = (user: string) => string;

/**
 * `socket` is the same object that the configuration lists under `sockets`, so it is the one the
 * user agent works with.
 */
export type UserAgentHelpers = { socket: ServerSocket; getUri: UriBuilder };

type AccountParameters = Pick<ConnectionParameters, 'register' | 'password' | 'user' | 'sipServerIp' | 'sipServerUrl'>;
type RegistrationHeaders = Pick<ConnectionParameters, 'remoteAddress' | 'extraHeaders'>;

/** Makes user agents from connection parameters. */
export class UAFactory {
  constructor(private readonly telvon: Telvon) {}

  /**
   * An empty string counts as missing. User and password are demanded only with `register`, and
   * the first check that fails decides the message.
   */
  static validateParametersConnection(parameters: AccountParameters): void {
    const { register, password, user, sipServerIp, sipServerUrl } = parameters;
    if (!sipServerIp) throw new Error('sipServerIp is required');
    if (!sipServerUrl) throw new Error('sipServerUrl is required');
    if (register && !password) throw new Error('password is required for authorized connection');
    if (register && !user) throw new Error('user is required for authorized connection');
  }

  /** Who doesn't register is a stranger with a number of six to eight digits. */
  static resolveAuthorizationUser(register?: boolean, user?: string): string {
    // A `user` given without `register` is ignored, and a random number takes its place.
    const account = register ? user?.trim() : undefined;
    // The range is 100000 to 99999998. A random value of 0.5, for example, gives 49949999 + 100000
    // = 50049999. The number is drawn anew on each call, so reconnecting without registration
    // usually changes the user.
    return account || String(Math.floor(Math.random() * 99_899_999) + 100_000);
  }

  /**
   * The line with the remote address comes first. The result is a new array in either case, so the
   * caller's list is never handed on itself.
   */
  static buildExtraHeaders(remoteAddress?: string, extraHeaders: readonly string[] = []): string[] {
    return remoteAddress ? [`X-Pelora-Remote: ${remoteAddress}`, ...extraHeaders] : [...extraHeaders];
  }

  static isRegisteredUA(userAgent: UA | undefined): boolean {
    return userAgent?.isRegistered() ?? false;
  }

  createConfiguration(parameters: ConnectionParameters): {
    configuration: UserAgentOptions;
    helpers: UserAgentHelpers;
  } {
    UAFactory.validateParametersConnection(parameters);
    const { register = false, user, password, sipServerIp, sipServerUrl, displayName = '' } = parameters;
    // The address uses `sipServerIp`, while the socket below goes to `sipServerUrl`. User `42` on
    // host `h` becomes `sip:42@h`.
    const getUri: UriBuilder = (name) => `sip:${name}@${sipServerIp}`;
    const socket = new this.telvon.WebSocketInterface(`wss://${sipServerUrl}/webrtc/wss/`);
    // Defaults replace only null or undefined, so an explicit 0 is passed on. Inner spaces of the
    // display name become underscores: ` Room 4 B ` turns into `Room_4_B`.
    return {
      configuration: {
        password,
        register,
        uri: getUri(UAFactory.resolveAuthorizationUser(register, user)),
        display_name: displayName.trim().replaceAll(' ', '_'),
        user_agent: parameters.userAgent,
        sockets: [socket],
        session_timers: parameters.sessionTimers ?? false,
        register_expires: parameters.registerExpires ?? 300,
        connection_recovery_min_interval: parameters.connectionRecoveryMinInterval ?? 2,
        connection_recovery_max_interval: parameters.connectionRecoveryMaxInterval ?? 6,
      },
      helpers: { socket, getUri },
    };
  }

  /**
   * The two header parameters are split off because they aren't options of the user agent. They
   * are set on its registrator instead, before the caller can start the agent and send a first
   * registration.
   */
  createUA({ remoteAddress, extraHeaders, ...configuration }: UserAgentOptions & RegistrationHeaders): UA {
    const userAgent = new this.telvon.UA(configuration);
    const headers = UAFactory.buildExtraHeaders(remoteAddress, extraHeaders);
    if (headers.length > 0) userAgent.registrator().setExtraHeaders(headers);
    return userAgent;
  }

  /** The user agent's events arrive on `events` as they are. */
  createUAWithConfiguration(
    parameters: ConnectionParameters,
    events: EventSet<ConnectionEvents>,
  ): { ua: UA; helpers: UserAgentHelpers } {
    const { configuration, helpers } = this.createConfiguration(parameters);
    const { remoteAddress, extraHeaders } = parameters;
    const ua = this.createUA({ ...configuration, remoteAddress, extraHeaders });
    // Forwarding is in place before the caller gets the agent, so what happens from its start
    // onwards reaches `events`.
    for (const name of USER_AGENT_EVENT_NAMES) {
      ua.on(name, (event: UserAgentEvents[typeof name]) => events.trigger(name, event));
    }
    return { ua, helpers };
  }
}
