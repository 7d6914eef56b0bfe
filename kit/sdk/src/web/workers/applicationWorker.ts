import { answerRequest, LEGACY_ACTIVATION_PROTOCOL, readRequest, type Message } from '../activation/protocol';
import { withoutSecrets } from '../address';
import { ensure, isFilledText } from '../checks';
import { Activations, reloadPages } from './Activations';
import { BuildCache } from './BuildCache';
import { getOwnIdentity, isClientPage, scope, type FetchEvent, type WindowClient } from './scope';

/**
 * For a page load that meets a seal: it asks again in a second. To hold the request instead would keep the new worker from
 * taking over, which waits for all requests of the old one.
 */
const createWaitingPage = () =>
  new Response('<!doctype html><meta name="color-scheme" content="dark light"><title>…</title>', {
    status: 503,
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store', Refresh: '1' },
  });

/** Serves one build of the page, and takes over from another only when all of its pages have agreed. */
export function runApplicationWorker({ buildId, digests }: { buildId: string; digests: Record<string, string> }): void {
  const identity = getOwnIdentity(buildId);
  const cache = new BuildCache(buildId, digests);
  const activations = new Activations(identity);

  async function servePage({ request, clientId, resultingClientId }: FetchEvent): Promise<Response> {
    const navigation = { clientId, resultingClientId, targetURL: withoutSecrets(request.url) };
    const begin = async () => (await activations.getGate()).beginNavigation(navigation, identity);
    const beginAfterRecovery = () => activations.recover().then(begin);
    // What is wrong with the gate, the page tells the user when it is refused.
    const mayLoad = await begin()
      .then((hasBegun) => hasBegun || beginAfterRecovery())
      .catch(() => true);
    return mayLoad ? cache.getPage() : createWaitingPage();
  }

  async function answer(
    page: WindowClient,
    request: Message,
    afterwards: (work: Promise<unknown>) => void,
  ): Promise<Message | void> {
    switch (request.type) {
      case 'identify':
        return { handler: LEGACY_ACTIVATION_PROTOCOL, identity, clientId: page.id };
      case 'admit': {
        ensure(isFilledText(request.pageURL), 'LEGACY_ADMISSION_IDENTITY');
        const followers = await activations.admit(page, request.pageURL);
        // A page that was loaded with Shift held belongs to no worker either, and the next build would not wait for it.
        await scope.clients.claim();
        afterwards(reloadPages(followers).then(() => cache.removeOthers()));
        return { admittedClientId: page.id, identity };
      }
      case 'accept-installation':
        // Nothing is to be done for it: a new worker waits until it hears "activate".
        return { installation: { protocol: LEGACY_ACTIVATION_PROTOCOL, identity, ownerClientId: page.id } };
      case 'prepare':
        return { seal: await activations.prepare(page, request) };
      case 'activate':
        return activations.activate(page, request.seal);
      case 'activation-outcome':
        return { outcome: { granted: await (await activations.getGate()).readActivationGranted(identity), identity } };
      case 'commit':
        await activations.commit(page, request.seal);
        return { navigation: { identity } };
      case 'resume':
      case 'resume-owned':
        return activations.resume(page, request.seal);
      case 'recover':
        return activations.recover();
      case 'cold-preferences-acquire':
        return { seal: await activations.acquireCold(page, request.leaseNonce) };
      case 'cold-preferences-release':
        await activations.releaseCold(page, request);
        return { released: true };
      default:
        return { error: 'LEGACY_ADMISSION_MESSAGE' };
    }
  }

  scope.addEventListener('install', (event) => {
    // Where the routes are refused, the listener below does their work.
    const routing = event.addRoutes?.(cache.listRoutes()).catch(() => {});
    event.waitUntil(Promise.all([cache.fill(), routing]));
  });
  // A first visitor's page that belonged to no worker would not make the next build wait.
  scope.addEventListener('activate', (event) => event.waitUntil(scope.clients.claim()));

  scope.addEventListener('fetch', (event) => {
    const { method, mode, url } = event.request;
    if (method !== 'GET' || !url.startsWith(identity.scopeURL)) return;
    const { pathname } = new URL(url);
    if (mode === 'navigate' && isClientPage(url)) event.respondWith(servePage(event));
    else if (cache.hasFile(pathname)) event.respondWith(cache.getFile(event.request));
  });

  // Side by side: a page that is being paused asks "identify" while "prepare" is still open.
  scope.addEventListener('message', (event) => {
    const request = readRequest(event);
    const page = event.source;
    if (request && page?.id)
      event.waitUntil(answerRequest(event, () => answer(page, request, (work) => event.waitUntil(work))));
  });
}
