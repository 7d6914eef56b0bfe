import { readBody, toText } from './api/handlers';
import type { World } from './api/world';
import { type RouteHandler, RouteRefusal, type RouteRequest, type Routes } from './routes';
import { RouteTable } from './routeTable';

/** An order to let requests fail or wait. */
class Failure {
  readonly #paths: RouteTable<true>;
  readonly #lifted = new AbortController();
  #noteCatch = () => {};
  readonly hasCaught = new Promise<void>((resolve) => {
    this.#noteCatch = resolve;
  });
  count = 0;

  constructor(readonly order: { path: string; method: string; number: string; status: number }) {
    this.#paths = new RouteTable([{ [order.path]: true }]);
  }

  covers({ method, path }: RouteRequest): boolean {
    return ['', method].includes(this.order.method) && this.#paths.find(path) !== undefined;
  }

  async strike(): Promise<void> {
    this.count += 1;
    this.#noteCatch();
    if (this.order.status) throw new RouteRefusal(this.order.status, { message: 'Failed on request' });
    const { signal } = this.#lifted;
    if (!signal.aborted) await new Promise((resolve) => signal.addEventListener('abort', resolve));
  }

  lift(): void {
    this.#lifted.abort();
  }
}

/**
 * Lets tests make the requests of `tables` fail:
 *
 *     POST /practice/fail    { "path": "/api/v1/profile", "status": 500 }
 *     POST /practice/fail    { "path": "/api/v1/participants/:conference", "wait": true, "account": "ben", "method": "GET" }
 *     POST /practice/caught  { "path": "/api/v1/profile" }
 *     POST /practice/lift    { "path": "/api/v1/profile" }
 *
 * Without an account, named by login or number, everybody's requests are hit. "caught" answers once a request has been hit.
 * "lift" ends the failures of a path, or all, and tells their `count` of requests; those that waited are then answered.
 */
export function withFailures(world: World, tables: Routes[]): Routes[] {
  const failures = new Set<Failure>();
  const findNumber = (name: string) => world.accounts.find(({ login }) => login === name)?.number ?? name;

  /** By the token of the request, or else by the login that it tries. */
  async function findSender(request: RouteRequest): Promise<string> {
    const form = () => request.form().then(Object.fromEntries);
    const { username, refresh_token } = await readBody(request)
      .catch(form)
      .catch(() => ({}));
    const token = toText(refresh_token) || (request.headers.authorization ?? '').replace('Bearer ', '');
    const owners = await Promise.all(
      (['access', 'refresh'] as const).map((use) => world.tokens.readSubject(use, token)),
    );
    return owners.find(Boolean) ?? findNumber(toText(username));
  }

  const guard =
    (handle: RouteHandler): RouteHandler =>
    async (request) => {
      for (const failure of failures) {
        const { number } = failure.order;
        if (failure.covers(request) && (!number || number === (await findSender(request)))) await failure.strike();
      }
      return handle(request);
    };

  async function findNamed(request: RouteRequest): Promise<Failure[]> {
    const { path } = await readBody(request);
    return [...failures].filter(({ order }) => path === undefined || order.path === path);
  }

  const commands: Routes = {
    'POST /practice/fail': async (request) => {
      const { path, method, account, status, wait } = await readBody(request);
      const isStatus = typeof status === 'number' && status >= 400 && status < 600;
      if (typeof path !== 'string' || isStatus === (wait === true))
        throw new RouteRefusal(422, { message: 'Name a path, and either a status or "wait"' });
      const number = findNumber(toText(account));
      failures.add(new Failure({ path, method: toText(method), number, status: isStatus ? status : 0 }));
    },
    'POST /practice/caught': async (request) => {
      const named = await findNamed(request);
      if (!named.length) throw new RouteRefusal(404, { message: 'Nothing fails there' });
      await Promise.race(named.map(({ hasCaught }) => hasCaught));
    },
    'POST /practice/lift': async (request) => {
      const named = await findNamed(request);
      for (const failure of named) {
        failures.delete(failure);
        failure.lift();
      }
      return { json: { count: named.reduce((sum, { count }) => sum + count, 0) } };
    },
  };
  const guardAll = (table: Routes) => Object.entries(table).map(([pattern, handle]) => [pattern, guard(handle)]);
  return [commands, ...tables.map((table) => Object.fromEntries(guardAll(table)) as Routes)];
}
