import { RouteRefusal, type Routes } from '../routes';
import type { Message } from './conference';
import { asModerator, now, ok, readBody } from './handlers';
import type { World } from './world';

export function createChatRoutes(world: World): Routes {
  const names = new Map<string, string>();
  const findName = (number: string) => names.get(number) ?? world.findPerson(number)?.name ?? number;
  const toWire = ({ author, ...message }: Message, reader: string) => ({
    ...message,
    isYourMessage: author === reader,
  });
  let lastId = 0;

  return {
    'GET /api/v1/messages/:conference': world.asUser(({ params, query }, number) => {
      const { messages, online } = world.findConference(params.conference);
      const newer = messages.filter(({ id }) => id > Number(query.get('last')));
      return {
        headers: {
          'X-Pelora-Total': String(messages.length),
          'X-Pelora-Last-ID': String(messages.at(-1)?.id),
          'X-Pelora-Ban': '0',
          'X-Pelora-Online': String(online.length),
        },
        json: { data: { messages: newer.map((message) => toWire(message, number)) } },
      };
    }),
    'POST /api/v1/messages': world.asUser(async (request, author) => {
      const body = await readBody(request);
      const { messages, settings } = world.findConference(body.conference);
      if (!settings.chat) throw new RouteRefusal(403, { message: 'This conference has no chat' });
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
    'GET /api/v1/chat/:conference': world.asUser(({ params }) => ({
      json: { chat: world.findConference(params.conference).settings.chat },
    })),
  };
}
