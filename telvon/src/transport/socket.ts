/** What a socket has to say. The transport fills these in. */
export interface SocketCallbacks {
  onconnect: () => void;
  ondisconnect: (error: boolean, code?: number, reason?: string) => void;
  ondata: (frame: string | ArrayBuffer) => void;
  onerror: (code?: number, message?: string) => void;
}

/** What a transport asks of a socket. */
export interface Socket extends SocketCallbacks {
  /** "WSS" or "WS", as Via headers name it. */
  readonly via_transport: string;
  readonly url: string;
  readonly sip_uri: string;
  connect(): void;
  disconnect(): void;
  /** True when the text was handed to the network. */
  send(message: string): boolean;
}

export type WeightedSocket = { socket: Socket; weight?: number };

const PROPERTIES = ['via_transport', 'url', 'sip_uri'] as const;
const OPERATIONS = ['connect', 'disconnect', 'send'] as const;

export function isSocket(value: unknown): value is Socket {
  if (typeof value !== 'object' || value === null) return false;
  const socket = value as Partial<Socket>;
  return (
    PROPERTIES.every((name) => typeof socket[name] === 'string') &&
    OPERATIONS.every((name) => typeof socket[name] === 'function')
  );
}
