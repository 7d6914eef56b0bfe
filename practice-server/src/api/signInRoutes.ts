/*
 * Serves the ways to sign in and what a client asks about itself afterwards. Passwords, a refresh
 * token or no login at all lead to a pair of tokens tied to a number, and later requests are
 * recognised by that number. Other routes hand out the number and secret for SIP, or create API
 * keys.
 */
import { randomInt, randomUUID } from 'node:crypto';

import { RouteRefusal, type Routes } from '../routes';
import { ok, readBody, readFields } from './handlers';
import type { Account } from './people';
import type { World } from './world';

export function createSignInRoutes(world: World): Routes {
  const toSipLogin = ({ number, secret }: Account) => ({ isLDAP: true, number, secret });
  return {
    'POST /api/v1/auth/jwt': async (request) => {
      const { username, password } = await readBody(request);
      const account = world.findLogin(username, password);
      // Refused with 401 here, whereas /auth/ws reports the same failure as a status inside its
      // JSON.
      if (!account) throw new RouteRefusal(401, { message: 'Wrong login or password' });
      return { status: 201, json: await world.tokens.issuePair(account.number) };
    },
    'GET /api/v1/auth/refresh': async (request) => ({
      json: await world.tokens.issuePair(await world.readBearer('refresh', request)),
    }),
    // Whoever comes without a login is a guest, with a number for this session.
    'GET /api/v1/token': async () =>
      ok({ ...(await world.tokens.issuePair(String(randomInt(100_000, 500_000)))), sessionId: randomUUID() }),
    'GET /api/v2/auth/self': world.asUser(async ({ headers }, number) => {
      // Guests have a number but no account, so this is undefined for them. They are then answered
      // as 'guest', with an empty registration password and no roles.
      const account = world.accounts.find((each) => each.number === number);
      // Only conferences that exist at this moment are counted, so the permissions can differ from
      // one request to the next.
      const conferenceNumbers = [...world.conferences.values()].filter((each) => each.isModerator(number));
      return {
        json: {
          type: account ? 'account' : 'guest',
          identity: number,
          registrationPassword: account?.secret ?? '',
          roles: account ? ['ROLE_USER'] : [],
          permissions: [{ type: 'moderate', conferenceNumbers: conferenceNumbers.map((each) => each.number) }],
          token: headers.authorization?.replace('Bearer ', ''),
        },
      };
    }),
    'GET /api/v1/profile': world.asAccount((_, { profile }) => ok({ profile })),
    'POST /auth/ws': async (request) => {
      const { username, password } = await readFields(request);
      const account = world.findLogin(username, password);
      return account ? ok(toSipLogin(account)) : { json: { status: 'error', message: 'Wrong login or password' } };
    },
    'POST /auth/ws/oidc': world.asAccount((_, account) => ok(toSipLogin(account))),
    'POST /api/v2/apiKeys': world.asAccount(async () => {
      const [id, secret] = [randomUUID(), randomUUID()];
      // Stored as id and secret joined by a dot, while the answer gives the two separately.
      world.apiKeys.add(`${id}.${secret}`);
      return { status: 201, json: { secret, apiKey: { id } } };
    }),
  };
}
