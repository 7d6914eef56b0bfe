// What the workers use of their global object. The project's types are those of a page, which has none of it.
import { createSilenceCheck } from '../activation/silentPages';

export interface WindowClient {
  readonly id: string;
  /** The address that the page was loaded with, whatever it has made of it since. */
  readonly url: string;
  postMessage(message: unknown, transfer: Transferable[]): void;
  navigate(url: string): Promise<unknown>;
  focus(): Promise<unknown>;
}

interface ExtendableEvent {
  waitUntil(work: Promise<unknown>): void;
}

export interface FetchEvent extends ExtendableEvent {
  readonly request: Request;
  readonly clientId: string;
  readonly resultingClientId: string;
  respondWith(response: Promise<Response>): void;
}

export interface NotificationEvent extends ExtendableEvent {
  readonly notification: Notification;
}

interface WorkerEvents {
  install: ExtendableEvent & { addRoutes?(routes: object[]): Promise<void> };
  activate: ExtendableEvent;
  fetch: FetchEvent;
  message: ExtendableEvent & { data: unknown; ports: readonly MessagePort[]; source: WindowClient | null };
  notificationclick: NotificationEvent;
  notificationclose: NotificationEvent;
}

interface WorkerScope {
  readonly location: { href: string };
  readonly registration: ServiceWorkerRegistration;
  readonly clients: {
    /** Waits for a page that is still being loaded. */
    get(id: string): Promise<WindowClient | undefined>;
    matchAll(options: { type: 'window'; includeUncontrolled: boolean }): Promise<WindowClient[]>;
    claim(): Promise<void>;
  };
  skipWaiting(): Promise<void>;
  addEventListener<Name extends keyof WorkerEvents>(name: Name, listener: (event: WorkerEvents[Name]) => void): void;
}

export const scope = globalThis as unknown as WorkerScope;

/** The origin may be a whole server's, and have pages of other kinds. */
export const isClientPage = (url: string) => ['/', '/index.html'].includes(new URL(url).pathname);

/** Every open page that shows the client, but for those that have nothing to store. */
export async function listPages(): Promise<WindowClient[]> {
  const pages = await scope.clients.matchAll({ type: 'window', includeUncontrolled: true });
  const isSilent = await createSilenceCheck();
  return pages.filter(({ id, url }) => isClientPage(url) && !isSilent(id));
}

export const getOwnIdentity = (buildId: string) => ({
  scopeURL: scope.registration.scope,
  scriptURL: scope.location.href,
  buildId,
});
