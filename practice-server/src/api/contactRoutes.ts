/*
 * Serves a user's own contacts and groups, the compiled address book and the presence of people.
 * Contacts and groups live on the account object that `world.asAccount` hands over and are changed
 * there in place. The address book is put together anew for each request from the world and the
 * staff list. A presence set by one route is what the two status queries find through
 * `world.findPerson`.
 */
import { type RouteRequest, RouteRefusal, type Routes } from '../routes';
import { ok, readBody, toNumbers } from './handlers';
import { type Account, Presence } from './people';
import { type DirectoryEntry, STAFF } from './staff';
import type { World } from './world';

/** In seconds: how long a status holds. */
const TTL = 20;

/** Whom a user knows, and how those are. */
export function createContactRoutes(world: World): Routes {
  // Copies named fields only, so what else an entry holds, such as the groups of an account, stays
  // out of the answer. The uuid follows from the number (1001 gives person-1001) and is thus the
  // same in each answer.
  const toContact = ({ number, name, email, abbr, arbitraryData }: DirectoryEntry) => ({
    uuid: `person-${number}`,
    number,
    name,
    email,
    abbr,
    arbitraryData,
  });

  // Returns the very object in `account.groups`, not a copy: callers alter it directly or look up
  // its position.
  function findGroup({ groups }: Account, { params }: RouteRequest) {
    const group = groups.find(({ uuid }) => uuid === params.group);
    if (!group) throw new RouteRefusal(404, { message: 'There is no such group' });
    return group;
  }

  const changeMembers = (isAdding: boolean) =>
    world.asAccount(async (request, account) => {
      const group = findGroup(account, request);
      const given = (await readBody(request)).contacts as { uuid: string }[];
      // Contacts that are given again are dropped first, so adding replaces an old entry instead
      // of doubling it. With a, b in the group and b, c given, adding yields a, b, c and removing
      // yields a.
      const others = group.contacts.filter(({ uuid }) => given.every((contact) => contact.uuid !== uuid));
      group.contacts = isAdding ? [...others, ...given] : others;
      return { json: {} };
    });

  return {
    'GET /api/v1/ws_contacts': world.asAccount((_, { contacts }) => ok({ contacts })),
    'PUT /api/v1/ws_contacts': world.asAccount(async (request, account) => {
      // The list sent replaces the old one as a whole; nothing is merged.
      account.contacts = (await readBody(request)).contacts as Account['contacts'];
      return { json: {} };
    }),
    'GET /api/v1/ws_groups': world.asAccount((_, { groups }) => ok({ groups })),
    'POST /api/v1/ws_groups': world.asAccount(async (request, { groups }) => {
      const group = (await readBody(request)) as Account['groups'][number];
      // `findGroup` takes the first match, so a second group with the same uuid could not be
      // reached.
      if (groups.some(({ uuid }) => uuid === group.uuid)) throw new RouteRefusal(422, { message: 'The group exists' });
      groups.push(group);
      return { status: 201, json: {} };
    }),
    'PATCH /api/v1/ws_groups/:group': world.asAccount(async (request, account) => {
      // Merges at the top level: fields that are not sent keep their values, while a sent list
      // replaces the old one.
      Object.assign(findGroup(account, request), await readBody(request));
      return { json: {} };
    }),
    'DELETE /api/v1/ws_groups/:group': world.asAccount((request, account) => {
      // An unknown group has already thrown in `findGroup`, so `indexOf` cannot give -1, which
      // would make `splice` remove the last group.
      account.groups.splice(account.groups.indexOf(findGroup(account, request)), 1);
    }),
    'POST /api/v1/ws_group_contacts/:group': changeMembers(true),
    'DELETE /api/v1/ws_group_contacts/:group': changeMembers(false),

    'GET /api/v2/addressBook/compiled/account/:account': world.asAccount(() => {
      const own = (people: DirectoryEntry[]) => ({ uuid: '*', name: '', contacts: people.map(toContact), groups: [] });
      // The first of the others stands in as the room; the partners below start at index 1 and so
      // do not repeat it.
      const rooms = { uuid: 'rooms', name: 'Rooms', contacts: world.others.slice(0, 1).map(toContact), groups: [] };
      const departments = STAFF.map(({ members, ...group }) => ({
        ...group,
        contacts: members.map(toContact),
        groups: [],
      }));
      return {
        json: [
          { id: 'company', name: 'Practice company', groups: [own(world.accounts), rooms, ...departments] },
          { id: 'partners', name: 'Partners', groups: [own(world.others.slice(1, 5))] },
        ],
      };
    }),

    'POST /api/v2/status/check': world.asUser(async (request) => {
      // Numbers that belong to nobody are left out, so the answer can be shorter than the
      // question.
      const list = toNumbers((await readBody(request)).list).flatMap((number) => {
        const person = world.findPerson(number);
        return person ? [{ number, status: person.presence }] : [];
      });
      return { json: { list, ttl: TTL } };
    }),
    'POST /api/v1/accounts_status': world.asUser(async (request) => {
      const asked = toNumbers((await readBody(request)).numbers);
      return ok({ numbers: asked.filter((number) => (world.findPerson(number)?.presence ?? 0) !== Presence.offline) });
    }),
    'POST /api/v2/status': world.asAccount(async (request, account) => {
      const { status } = (await readBody(request)) as { status: Presence };
      // Checked before it is stored, so a refused status leaves the old presence in place.
      if (!(status in Presence)) throw new RouteRefusal(422, { message: 'Unknown status' });
      account.presence = status;
      return ok({ ttl: TTL });
    }),
  };
}
