/*
 * Adds accounts to the shared world and takes them out again. Both handlers are wrapped by
 * `withKey`, which checks the `x-api-key` header before it reads the body, so a request with an
 * unknown key is refused before it can change anything.
 */
import { type RouteHandler, RouteRefusal, type RouteRequest, type Routes } from '../routes';
import { type Body, ok, readBody, toNumbers, toText } from './handlers';
import { createAccount } from './people';
import type { World } from './world';

/** Accounts are made and removed by programs, which hold a key. */
export function createAdministrationRoutes(world: World): Routes {
  const withKey =
    (act: (body: Body) => ReturnType<RouteHandler>): RouteHandler =>
    async (request: RouteRequest) => {
      if (!world.apiKeys.has(String(request.headers['x-api-key'])))
        throw new RouteRefusal(401, { message: 'Wrong key' });
      return act(await readBody(request));
    };

  return {
    'POST /api/v1/accounts': withKey((body) => {
      // The number must be new, and also stands in for a login or name that is missing or empty.
      const number = toText(body.number);
      if (world.findPerson(number)) throw new RouteRefusal(422, { message: 'This number is taken' });
      const name = toText(body.name) || number;
      const account = createAccount(toText(body.login) || number, number, name, {
        allowGroupCall: false,
        interpreter: false,
      });
      if (typeof body.password === 'string') account.password = body.password;
      world.accounts.push(account);
      return ok({ account: { number, name } });
    }),
    'POST /api/v1/delete_accounts': withKey((body) => {
      const numbers = toNumbers(body.numbers);
      for (const number of numbers) world.telephony.notify(number, { cmd: 'accountDeleted' });
      // Refills the same array instead of assigning a new one. The accounts to keep are picked out
      // before `splice` empties it.
      world.accounts.splice(0, Infinity, ...world.accounts.filter(({ number }) => !numbers.includes(number)));
    }),
  };
}
