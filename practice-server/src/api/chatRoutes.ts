/*
 * Serves the chat of each conference: reading, sending and deleting messages, display names and
 * bans. The messages live in the conference itself, while chosen names, bans and the id counter
 * belong to one call of `createChatRoutes`. Reading, sending and banning go through `findChat`,
 * which fills in the invented history the first time; the routes that delete go straight to the
 * conference's messages.
 */
import { findScenario } from '../rooms/scenarios';
import { RouteRefusal, type Routes } from '../routes';
import { inventMessage } from './chatHistory';
import type { Conference, Message } from './conference';
import { asModerator, now, ok, readBody } from './handlers';
import type { World } from './world';

/**
 * The chat. Rooms 6xxxx refuse every message. Tests can forbid somebody to write, and allow it again:
 *
 *     POST /practice/ban/:conference/:number { "isBanned": true }
 */
export function createChatRoutes(world: World): Routes {
  const names = new Map<string, string>();
  // A chosen name goes before the account's, and the bare number comes last. Chosen names hold in
  // every conference.
  const findName = (number: string) => names.get(number) ?? world.findPerson(number)?.name ?? number;
  // The author's number is left out, and each reader learns only whether a message is their own.
  const toWire = ({ author, ...message }: Message, reader: string) => ({
    ...message,
    isYourMessage: author === reader,
  });
  // Shared by all conferences, so ids rise within a chat but may have gaps.
  let lastId = 0;
  // An entry, even an empty set, also marks that the conference has its history, which is
  // therefore added just once.
  const bans = new WeakMap<Conference, Set<string>>();

  /** The first look at a chat gives it the history that its room's number asks for. */
  function findChat(number: unknown) {
    const conference = world.findConference(number);
    const { messageCount = 0, isRefusing } = findScenario(conference.number) ?? {};
    const banned = bans.get(conference) ?? new Set();
    if (!bans.has(conference)) {
      bans.set(conference, banned);
      for (let index = 0; index < messageCount; index += 1) conference.messages.push(inventMessage(++lastId, index));
    }
    return { conference, banned, isRefusing };
  }

  return {
    'GET /api/v1/messages/:conference': world.asUser(({ params, query }, number) => {
      const { conference, banned } = findChat(params.conference);
      const { messages, online } = conference;
      // `last=5` gives the messages from id 6 on. Without `last` the number is 0, which gives all,
      // as ids start at 1.
      const newer = messages.filter(({ id }) => id > Number(query.get('last')));
      return {
        headers: {
          'X-Pelora-Total': String(messages.length),
          'X-Pelora-Last-ID': String(messages.at(-1)?.id),
          'X-Pelora-Ban': banned.has(number) ? '1' : '0',
          'X-Pelora-Online': String(online.length),
        },
        json: { data: { messages: newer.map((message) => toWire(message, number)) } },
      };
    }),
    'POST /api/v1/messages': world.asUser(async (request, author) => {
      const body = await readBody(request);
      // Comes before the new id is taken, so that an invented history has lower ids than the first
      // message sent.
      const { conference, banned, isRefusing } = findChat(body.conference);
      const { messages, settings } = conference;
      if (isRefusing || banned.has(author)) throw new RouteRefusal(403, { message: 'You may not write here' });
      if (!settings.chat) throw new RouteRefusal(403, { message: 'This conference has no chat' });
      // A refused message has thrown by now and uses up no id.
      lastId += 1;
      const sent = {
        id: lastId,
        author,
        displayName: findName(author),
        message: String(body.message),
        timestamp: now(),
      };
      messages.push(sent);
      return ok({ message: toWire(sent, author) });
    }),
    'DELETE /api/v1/messages/:conference/:id': world.asUser(({ params }, number) => {
      const conference = world.findConference(params.conference);
      // Compared as text, since the path gives a string. When nothing matches, `at` is -1, there
      // is no message at that place, and the answer is 404.
      const at = conference.messages.findIndex(({ id }) => String(id) === params.id);
      const message = conference.messages[at];
      if (!message) throw new RouteRefusal(404, { message: 'There is no such message' });
      if (message.author !== number && !conference.isModerator(number))
        throw new RouteRefusal(403, { message: 'Access denied' });
      conference.messages.splice(at, 1);
    }),
    'DELETE /api/v1/messages/delete_all': asModerator(world, ({ messages }) => void messages.splice(0)),
    'GET /api/v1/messages/display_name': world.asUser((_, number) => ok({ value: findName(number) })),
    'POST /api/v1/messages/display_name': world.asUser(async (request, number) => {
      names.set(number, String((await readBody(request)).value));
    }),
    'POST /practice/ban/:conference/:number': async (request) => {
      const { conference, number = '' } = request.params;
      const { banned } = findChat(conference);
      // Only an explicit false lifts the ban; a body without `isBanned` bans.
      if ((await readBody(request)).isBanned === false) banned.delete(number);
      else banned.add(number);
    },
    'GET /api/v1/chat/:conference': world.asUser(({ params }) => ({
      json: { chat: world.findConference(params.conference).settings.chat },
    })),
  };
}
