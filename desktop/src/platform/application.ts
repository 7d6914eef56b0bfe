import type { EventSource, Preventable, Unsubscribe } from './events';
import type { MenuItem } from './menu';

export interface ApplicationEvents {
  /** Another start of the client found this one and ended; here is its command line. */
  'second-instance': [commandLine: string[]];
  /** macOS: the system hands over a link. Subscribe before `createApp` returns to get the first one. */
  'open-url': [request: Preventable, url: string];
  /** macOS: the user clicked the dock icon. */
  activate: [];
  /** The platform or the user asks the whole application to quit. */
  'before-quit': [request: Preventable];
  /**
   * The system ends the client, at a logout say, and soon takes it by force: there is no time for a question. Where nobody
   * listens, the client quits.
   */
  'session-end': [];
  'all-windows-closed': [];
  /** Nothing stops the end any more. */
  'will-quit': [];
  quit: [];
}

export interface LoginItem {
  openAtLogin: boolean;
  openAsHidden?: boolean;
  path?: string;
  arguments?: string[];
}

/** A certificate that the page's connection failed on. */
export interface CertificateError {
  url: string;
  /** As the network stack names it: "net::ERR_CERT_AUTHORITY_INVALID", … */
  error: string;
  certificate: { fingerprint256: string };
}

export interface Application extends EventSource<ApplicationEvents> {
  readonly name: string;
  /** The running executable, for start at login. */
  readonly executable: string;
  /** Language tag of the user's system, "en-GB" say. */
  readonly systemLocale: string;
  /** This user's own folders of the client. Both exist. */
  readonly folders: { readonly userData: string; readonly logs: string };

  /** False when the client already runs. Then call `quit()`; the other one has this command line. */
  requestSingleInstanceLock(): boolean;
  /**
   * Adds a switch for the engine. Those added before `createApp` returns count; of the later ones only what the
   * engine can still take.
   */
  appendSwitch(name: string, value?: string): void;
  /** Never resolves before `createApp` has returned. Windows can be made and displays asked from here on. */
  whenReady(): Promise<void>;

  /** Raises "before-quit", closes every window (each may refuse), then ends the process with code 0. */
  quit(): void;
  /** Ends the process whatever the pages do. What they stored is kept. */
  exit(code: number): void;

  /** Makes the client the user's handler of links that start with `scheme://`. */
  registerScheme(scheme: string): Promise<void>;
  /** Windows: the id under which the taskbar groups the client. Elsewhere there is no such thing to set. */
  setUserModelId(id: string): void;
  getLoginItem(): { openAtLogin: boolean; wasOpenedAtLogin: boolean };
  setLoginItem(item: LoginItem): void;
  setMenu(menu: MenuItem[]): void;
  setDockMenu(menu: MenuItem[]): void;
  /** macOS: shows or hides the application as a whole. Elsewhere windows are all there is, and nothing changes. */
  show(): void;
  hide(): void;
  /** True accepts the certificate. Without a decision every certificate error is refused. */
  onCertificateError(decide: (error: CertificateError) => boolean): Unsubscribe;
  /**
   * Has the certificate of `host` (with its port, unless that is the default one) decided on before the page asks: a
   * server that was never named here stays out of reach. What has been accepted holds until the client ends. Resolves
   * whatever the outcome; a server that is away is decided on when a request of the page has failed on its certificate.
   */
  admitServer(host: string): Promise<void>;
}
