import { listNewcomers } from '../activation/registrations';
import { scope } from './scope';

const PREFIX = 'pelora-build:';
const PAGE = '/index.html';

/** Such a file is the same in every build that has it. */
const isNamedByContent = (path: string) => path.startsWith('/assets/');

/** The page starts without the others. A server may refuse them, since it knows no such kind of file. */
const isNeededToStart = (path: string) => /\.(js|css|woff2)$/.test(path);

async function hasDigest(response: Response, digest: string): Promise<boolean> {
  const found = new Uint8Array(await crypto.subtle.digest('SHA-256', await response.clone().arrayBuffer()));
  return btoa(String.fromCharCode(...found)) === digest;
}

/** The files of one build. Its worker serves these whatever the server has by now: page and worker have to match. */
export class BuildCache {
  readonly #name: string;

  /** `digests` are the files' SHA-256 in Base64 by their paths from the root, without the page itself. */
  constructor(
    private readonly buildId: string,
    private readonly digests: Readonly<Record<string, string>>,
  ) {
    this.#name = PREFIX + buildId;
  }

  /**
   * Takes whole files only. While a release is being uploaded, the server has some in part, or answers with a page in their
   * place, as the sign-in of a network does. An earlier build may have kept such a one. Every open tab tries again each
   * minute, so what it has got by then stays for the next time.
   */
  async fill(): Promise<void> {
    const cache = await caches.open(this.#name);
    const take = async ([path, digest]: [string, string]) => {
      const known = isNamedByContent(path) && (await caches.match(path, { ignoreVary: true }));
      await (known && (await hasDigest(known, digest))
        ? cache.put(path, known)
        : cache.add(new Request(path, { cache: 'no-cache', integrity: `sha256-${digest}` })));
    };
    const files = Object.entries(this.digests);
    await Promise.all(files.filter(([path]) => isNeededToStart(path)).map(take));
    await this.#fetchPage(cache);
    // Nobody waits for the rest, least of all the next build, which takes over only once this worker is idle.
    void Promise.allSettled(files.filter(([path]) => !isNeededToStart(path)).map(take));
  }

  /** A browser may have emptied the cache. Then the server has to do. */
  async getPage(): Promise<Response> {
    return (await caches.match(PAGE, { cacheName: this.#name, ignoreVary: true })) ?? fetch('/');
  }

  /** A page of an earlier build may still run, and ask for a file of that one.  */
  hasFile(path: string): boolean {
    return path in this.digests || isNamedByContent(path);
  }

  /**
   * The same for a browser that can serve files without waking the worker. A new worker takes over only once the old one
   * is idle, and one that is woken at that moment keeps all pages waiting.
   */
  listRoutes(): object[] {
    const own = Object.keys(this.digests);
    return [
      { condition: { requestMode: 'navigate' }, source: 'fetch-event' },
      ...own.map((urlPattern) => ({ condition: { urlPattern }, source: { cacheName: this.#name } })),
      { condition: { urlPattern: '/assets/*' }, source: 'cache' },
      { condition: { not: { requestMode: 'navigate' } }, source: 'network' },
    ];
  }

  async getFile(request: Request): Promise<Response> {
    const options = { ignoreSearch: true, ignoreVary: true };
    return (
      (await caches.match(request, { ...options, cacheName: this.#name })) ??
      (await caches.match(request, options)) ??
      fetch(request)
    );
  }

  /** Not while a newer worker is about: one of the caches is its own. */
  async removeOthers(): Promise<void> {
    const others = (await caches.keys()).filter((name) => name.startsWith(PREFIX) && name !== this.#name);
    if (listNewcomers(scope.registration).length === 0) await Promise.all(others.map((name) => caches.delete(name)));
  }

  async #fetchPage(cache: Cache): Promise<void> {
    const response = await fetch('/', { cache: 'no-cache', redirect: 'error' });
    const page = await response.clone().text();
    if (!response.ok || !page.includes(this.buildId) || !page.includes('</html>'))
      throw new Error('The server has the page of another build, or a part of it');
    await cache.put(PAGE, response);
  }
}
