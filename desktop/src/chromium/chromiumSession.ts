import type { Protocol } from 'devtools-protocol';

import type { Page } from '../platform/page';
import type { CookieDetails, PageSession, PermissionHandlers, ResponseSummary } from '../platform/session';
import type { ProtocolSession } from './devToolsPipe';
import type { PageFiles } from './pageFiles';

type PausedRequest = Protocol.Fetch.RequestPausedEvent;

/** The browser's names for what the shell decides. */
const PERMISSIONS: Record<string, string[]> = {
  media: ['camera', 'microphone'],
  'display-capture': ['display-capture'],
  'clipboard-read': ['clipboard-read'],
  'clipboard-sanitized-write': ['clipboard-write'],
  'speaker-selection': ['speaker-selection'],
};

/** No client needs these. Unless they are refused, the browser asks the user. */
const REFUSED = ['notifications', 'geolocation', 'midi', 'idle-detection', 'window-management', 'local-fonts'];

/** Without these the browser lets the page reach no server on this computer or in the company's own network. */
const NETWORKS = ['loopback-network', 'local-network'];

/** The browser keeps a record of each request until it is told to stop watching, some kilobytes every time. */
const REQUESTS_WATCHED_AT_ONCE = 1000;

const REDIRECTS = [301, 302, 303, 307, 308];

export interface SessionSurroundings {
  /** The page's origin, and the files that it is served from. Without them a real server answers. */
  pages: { origin: string; files?: PageFiles };
  isHeadless: boolean;
  report(error: unknown): void;
  browser(): ProtocolSession | undefined;
  clearHostCache(): Promise<void>;
}

interface PageHooks {
  page: Page;
  /** False stops the navigation. The request waits for the answer. */
  onDocument(request: PausedRequest): Promise<boolean>;
}

/** What lies between the page and the network. */
export class ChromiumSession implements PageSession {
  #protocol: ProtocolSession | undefined;
  #hooks: PageHooks | undefined;
  #permissions: PermissionHandlers | undefined;
  readonly #responses = new Set<{ pattern: RegExp; listener(response: ResponseSummary): void }>();
  #isWatching = false;
  /** Requests that somebody wants to hear the answer of. One that is redirected keeps its id. */
  readonly #awaited = new Map<string, { url: string; method: string }>();
  /** How many redirects the answers have told of, and the requests that follow them haven't yet. */
  readonly #redirects = new Map<string, number>();
  /** Cookies of answers. Quick ones are heard of before their requests. */
  readonly #answered = new Map<string, string[]>();
  #finished = 0;

  constructor(private readonly surroundings: SessionSurroundings) {}

  get isHeadless(): boolean {
    return this.surroundings.isHeadless;
  }

  attach(protocol: ProtocolSession, hooks: PageHooks): void {
    this.#protocol = protocol;
    this.#hooks = hooks;
    this.#interceptPages(protocol);
    this.#watchResponses();
    this.#applyPermissions();
  }

  onResponse(pattern: string, listener: (response: ResponseSummary) => void): () => void {
    const parts = pattern.split('*').map((part) => part.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`));
    const entry = { pattern: new RegExp(`^${parts.join('.*')}$`), listener };
    this.#responses.add(entry);
    this.#watchResponses();
    return () => this.#responses.delete(entry);
  }

  async setCookie({ url, name, value, secure, sameSite }: CookieDetails): Promise<void> {
    const policies = { no_restriction: 'None', lax: 'Lax', strict: 'Strict' } as const;
    const { success } = await this.#attached().send('Network.setCookie', {
      url,
      name,
      value,
      secure,
      sameSite: sameSite && policies[sameSite],
    });
    if (!success) throw new Error(`The browser refused the cookie "${name}"`);
  }

  clearHostCache(): Promise<void> {
    return this.surroundings.clearHostCache();
  }

  setPermissionHandlers(handlers: PermissionHandlers | undefined): void {
    this.#permissions = handlers;
    this.#applyPermissions();
  }

  #attached(): ProtocolSession {
    if (!this.#protocol) throw new Error('The page has not been opened yet');
    return this.#protocol;
  }

  /** The browser asks nobody while the page runs, so the handlers are asked here, as for the page's main frame. */
  #applyPermissions(): void {
    const browser = this.#protocol && this.surroundings.browser();
    if (!browser) return;
    const { origin } = this.surroundings.pages;
    const set = (name: string, isGranted: boolean, details?: { panTiltZoom: true }) =>
      browser
        .send('Browser.setPermission', {
          origin,
          permission: { name, ...details },
          setting: isGranted ? 'granted' : 'denied',
        })
        .catch(this.surroundings.report);
    for (const name of NETWORKS) void set(name, true);
    for (const name of REFUSED) void set(name, false);
    for (const [permission, names] of Object.entries(PERMISSIONS)) {
      const isGranted =
        this.#permissions?.request({
          permission,
          page: this.#hooks?.page,
          isMainFrame: true,
          requestingUrl: `${origin}/`,
          requestingOrigin: origin,
        }) ?? false;
      for (const name of names) void set(name, isGranted);
      // Turning and zooming the camera is a right of its own, about which the browser would ask.
      if (names.includes('camera')) void set('camera', isGranted, { panTiltZoom: true });
    }
  }

  #interceptPages(protocol: ProtocolSession): void {
    const { origin, files } = this.surroundings.pages;
    const patterns: Protocol.Fetch.RequestPattern[] = [{ urlPattern: '*', resourceType: 'Document' }];
    if (files) patterns.push({ urlPattern: `${origin}/*` });
    protocol.on('Fetch.requestPaused', (request) => {
      this.#answer(protocol, request).catch(this.surroundings.report);
    });
    protocol.send('Fetch.enable', { patterns }).catch(this.surroundings.report);
  }

  /** Cookies of a response are shown only here, not to `Fetch`. */
  #watchResponses(): void {
    const protocol = this.#protocol;
    if (!protocol || this.#isWatching || this.#responses.size === 0) return;
    this.#isWatching = true;
    const countRedirect = (requestId: string, change: number) =>
      this.#redirects.set(requestId, (this.#redirects.get(requestId) ?? 0) + change);
    protocol.on('Network.requestWillBeSent', ({ requestId, request: { url, method }, redirectHasExtraInfo }) => {
      if (redirectHasExtraInfo) countRedirect(requestId, -1);
      if ([...this.#responses].some(({ pattern }) => pattern.test(url))) this.#awaited.set(requestId, { url, method });
      else this.#awaited.delete(requestId);
      this.#tell(requestId);
    });
    protocol.on('Network.responseReceivedExtraInfo', ({ requestId, headers, statusCode }) => {
      // A redirect's own cookies would pass for those of the server that it leads to.
      if (REDIRECTS.includes(statusCode)) {
        countRedirect(requestId, 1);
        return;
      }
      const setCookies = Object.entries(headers)
        .filter(([name]) => name.toLowerCase() === 'set-cookie')
        .flatMap(([, value]) => value.split('\n'));
      if (setCookies.length > 0) this.#answered.set(requestId, setCookies);
      this.#tell(requestId);
    });
    const finish = ({ requestId }: { requestId: string }) => this.#finish(protocol, requestId);
    protocol.on('Network.loadingFinished', finish);
    protocol.on('Network.loadingFailed', finish);
    this.#enableNetwork(protocol);
  }

  #tell(requestId: string): void {
    const setCookies = this.#answered.get(requestId);
    const request = this.#awaited.get(requestId);
    if (!setCookies || !request || (this.#redirects.get(requestId) ?? 0) > 0) return;
    this.#answered.delete(requestId);
    for (const { pattern, listener } of this.#responses)
      if (pattern.test(request.url)) listener({ ...request, setCookies });
  }

  #finish(protocol: ProtocolSession, requestId: string): void {
    this.#awaited.delete(requestId);
    this.#redirects.delete(requestId);
    this.#answered.delete(requestId);
    this.#finished += 1;
    // The end of a request is never told once its page has crashed or was loaded anew, so the wait has an end.
    if (this.#finished < REQUESTS_WATCHED_AT_ONCE * (this.#awaited.size > 0 ? 2 : 1)) return;
    this.#finished = 0;
    this.#awaited.clear();
    this.#redirects.clear();
    this.#answered.clear();
    protocol.send('Network.disable').catch(this.surroundings.report);
    this.#enableNetwork(protocol);
  }

  #enableNetwork(protocol: ProtocolSession): void {
    // No body is kept for us.
    protocol
      .send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 })
      .catch(this.surroundings.report);
  }

  async #answer(protocol: ProtocolSession, paused: PausedRequest): Promise<void> {
    const { requestId, request } = paused;
    const isNewDocument = paused.resourceType === 'Document' && !paused.redirectedRequestId;
    if (isNewDocument && !(await this.#hooks?.onDocument(paused))) {
      await protocol.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      return;
    }
    const { origin, files } = this.surroundings.pages;
    if (!files || !request.url.startsWith(`${origin}/`)) {
      await protocol.send('Fetch.continueRequest', { requestId });
      return;
    }
    const { status, headers, body } = await files.read(request.url);
    if (isNewDocument && status === 404) {
      // A page that isn't there has failed to load; "Not found" is no page of the client.
      await protocol.send('Fetch.failRequest', { requestId, errorReason: 'Failed' });
      return;
    }
    await protocol.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: status,
      responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
      body: body.toString('base64'),
    });
  }
}
