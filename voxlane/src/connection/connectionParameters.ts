export type Resolution = { width: number; height: number };

/** What a connection is made with. */
export type ConnectionParameters = {
  /** Host part of this client's SIP address. */
  sipServerIp: string;
  /** Host and port of the server's WebSocket. */
  sipServerUrl: string;
  /** Registers `user`. Without it, the connection takes a random number for a user. */
  register?: boolean;
  user?: string;
  password?: string;
  displayName?: string;
  userAgent?: string;
  sessionTimers?: boolean;
  /** Seconds. */
  registerExpires?: number;
  /** Seconds. */
  connectionRecoveryMinInterval?: number;
  /** Seconds. */
  connectionRecoveryMaxInterval?: number;
  /** This client's address as the server sees it. */
  remoteAddress?: string;
  /** Header lines of the registration. */
  extraHeaders?: readonly string[];
  iceServers?: RTCIceServer[];
  /** Largest video that the server takes. */
  maxAvailableResolution?: Resolution;
};

/** The parameters, or what yields them anew for each connect. */
export type ConnectionParametersSource =
  ConnectionParameters | (() => ConnectionParameters | Promise<ConnectionParameters>);

export async function resolveParameters(source: ConnectionParametersSource): Promise<ConnectionParameters> {
  return typeof source === 'function' ? source() : source;
}

export type ConnectOptions = {
  /** Asked when the old connection is gone; `false` refuses the new one. */
  hasReadyForConnection?: () => boolean;
  numberOfConnectionAttempts?: number;
};

/** An established connection. It holds the password: whoever stores it leaves that out. */
export type ConnectionConfiguration = Pick<
  ConnectionParameters,
  'sipServerIp' | 'sipServerUrl' | 'remoteAddress' | 'iceServers' | 'maxAvailableResolution' | 'user' | 'password'
> & {
  displayName: string;
  register: boolean;
  /** The user part of this client's SIP address. */
  authorizationUser: string;
};

/** For the log, where nothing masks the credentials of relay servers. */
export function omitIceServers<Parameters extends Pick<ConnectionParameters, 'iceServers'>>(
  parameters: Parameters,
): Parameters {
  return { ...parameters, iceServers: undefined };
}
