import { listNewcomers } from '../activation/registrations';
import { scope } from './scope';

const PREFIX = 'pelora-build:';
const PAGE = '/index.html';

/** Such a file is the same in every build that has it. */
const isNamedByContent = (path: string) => path.startsWith('/assets/');

/** The files of one build. Its worker serves these whatever the server has by now: page and worker have to match. */
export class BuildCache {
  readonly #name: string;

  /** `files` are paths from the root, without the page itself. */
  constructor(
    private readonly buildId: string,
    private readonly files: readonly string[],
  ) {
    this.#name = PREFIX + buildId;
  }

  async fill(): Promise<void> {
    const cache = await caches.open(this.#name);
    const take = async (path: string) => {
      const known = isNamedByContent(path) && (await caches.match(path, { ignoreVary: true }));
      await (known ? cache.put(path, known) : cache.add(new Request(path, { cache: 'no-cache' })));
    };
    await Promise.all(this.files.map(take));
    await this.#fetchPage(cache);
  }

  /** A browser may have emptied the cache. Then the server has to do. */
  async getPage(): Promise<Response> {
    return (await caches.match(PAGE, { cacheName: this.#name, ignoreVary: true })) ?? fetch('/');
  }

  /** A page of an earlier build may still run, and ask for a file of that one.  */
  hasFile(path: string): boolean {
    return this.files.includes(path) || isNamedByContent(path);
  }

  /**
   * The same for a browser that can serve files without waking the worker. A new worker takes over only once the old one
   * is idle, and one that is woken at that moment keeps all pages waiting.
   */
  listRoutes(): object[] {
    const own = this.files.filter((path) => !isNamedByContent(path));
    return [
      { condition: { requestMode: 'navigate' }, source: 'fetch-event' },
      { condition: { urlPattern: '/assets/*' }, source: 'cache' },
      ...own.map((urlPattern) => ({ condition: { urlPattern }, source: { cacheName: this.#name } })),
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
    if (!response.ok || !(await response.clone().text()).includes(this.buildId))
      throw new Error('The server has the page of another build');
    await cache.put(PAGE, response);
  }
}
