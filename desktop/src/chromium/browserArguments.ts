/** Switches whose value is a list; each use adds to it. */
const LISTS = new Set(['enable-features', 'disable-features', 'enable-blink-features', 'disable-blink-features']);

/** Command-line switches, each at most once. */
export class Switches {
  readonly #values = new Map<string, string | undefined>();

  append(name: string, value?: string): void {
    const before = this.#values.get(name);
    this.#values.set(name, LISTS.has(name) && before && value ? `${before},${value}` : value);
  }

  toArguments(): string[] {
    return [...this.#values].map(([name, value]) => (value === undefined ? `--${name}` : `--${name}=${value}`));
  }
}

export interface BrowserSettings {
  /** Address on which the first window opens. It is never loaded as such: the host takes over before it is. */
  origin: string;
  /** Where the browser keeps the page's storage. */
  profileFolder: string;
  isHeadless: boolean;
  isRoot: boolean;
  /** An X server can be reached. */
  hasXServer: boolean;
  webSecurity: boolean;
  /** Groups the window in the taskbar with the client's own desktop entry. */
  windowClass: string;
  /** Tags, most wanted first. Its own translations may lack them all, and it would then tell the page "en-US". */
  languages: readonly string[];
  size: { width: number; height: number };
  position?: { x: number; y: number };
}

/** The whole command line. `switches` holds what the shell asked for; the host's own are added to it and win. */
export function browserArguments(settings: BrowserSettings, switches: Switches): string[] {
  const add = (name: string, value?: string) => switches.append(name, value);
  add('user-data-dir', settings.profileFolder);
  // Else it lies in the user's common cache folder, and stays when the client's folder is removed.
  add('disk-cache-dir', `${settings.profileFolder}/cache`);
  add('remote-debugging-pipe');
  add('no-first-run');
  add('no-default-browser-check');
  add('disable-background-networking');
  add('disable-component-update');
  add('disable-sync');
  // Else it throws away what the page has stored when the disk is nearly full.
  add('unlimited-storage');
  // Else it writes down what the page stores up to half a minute late, and at the end of the desktop's session not at all.
  add('enable-aggressive-domstorage-flushing');
  // After a crash it would offer to restore pages.
  add('hide-crash-restore-bubble');
  // The first screen would wait for each process that starts beside its own: one for a second page, which never comes, and
  // one for the network, which has a sandbox of its own on other systems only.
  add('disable-features', 'SpareRendererForSitePerProcess');
  // Else a page that has left lives on, and what it has stored last isn't written down.
  add('disable-features', 'BackForwardCache');
  if (process.platform === 'linux') add('enable-features', 'NetworkServiceInProcess2');
  // Calls go on while the window is covered, minimised or hidden.
  add('disable-background-timer-throttling');
  add('disable-backgrounding-occluded-windows');
  add('disable-renderer-backgrounding');
  add('autoplay-policy', 'no-user-gesture-required');
  // Else some desktops ask for the password of a key ring before the first window opens.
  add('password-store', 'basic');
  // The client's own origin exists only inside this browser: no name server hears of it.
  add('host-resolver-rules', `MAP ${new URL(settings.origin).hostname} ~NOTFOUND`);
  add('accept-lang', settings.languages.join(','));
  add('class', settings.windowClass);
  add('window-size', `${settings.size.width},${settings.size.height}`);
  if (settings.position) add('window-position', `${settings.position.x},${settings.position.y}`);
  // Only X lets the client place, hide and raise its window; on Wayland the X server of the desktop serves for it.
  if (settings.hasXServer) add('ozone-platform', 'x11');
  if (!settings.webSecurity) add('disable-web-security');
  if (settings.isRoot) add('no-sandbox');
  // Without it the window carries a warning about the rule for the client's origin, and about a missing sandbox.
  add('test-type');
  if (settings.isHeadless) add('headless');
  return [...switches.toArguments(), settings.isHeadless ? 'about:blank' : `--app=${settings.origin}/`];
}
