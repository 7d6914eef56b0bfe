import { randomUUID } from 'node:crypto';

import { readBody } from '../api/handlers';
import { findWorld } from '../api/world';
import { findRoomService } from '../roomService/roomService';
import { type PracticeServerFacts, RouteRefusal, type Routes } from '../routes';
import { findWhiteboardRelay } from '../whiteboard/whiteboardRelay';
import type { Headers } from './call';
import { findRooms } from './rooms';

/**
 * The second connection of spectators, and what tests command.
 *
 * `:who` is the number of a person, or that of a room for everybody in it:
 *
 *     POST /practice/present/:who { "isOn": true }, which shows that person's camera as a presentation
 *     POST /practice/info/:who    { "kind": "mic", "headers": { "x-webrtc-mic": "ADMINSTOPMIC", "x-webrtc-sync": "1" } }
 *     POST /practice/notify/:who  { "cmd": "accountChanged" }
 *     POST /practice/end/:who     { "cause": 1003 }
 *     POST /practice/cut/:who     { "media": true, "seconds": 20 }
 *     POST /practice/restart-whiteboards, which ends their sockets in order
 *     POST /practice/renew/:who, which gives that person's telephone a new password
 *
 * "cut" breaks the socket of one person, who may come back at once, and with "media" also picture and sound, without a
 * word to the client. For "seconds" every new socket of that person is dropped at its first request; this also takes
 * somebody who isn't there, and 0 ends it early. That person's sockets at the room service break too, once, and
 * those of the whiteboard for as long as the others.
 *
 * A command to somebody who isn't there is answered with 404, and "info" only after the clients have answered.
 */
export function createRoomRoutes(server: PracticeServerFacts): Routes {
  const world = findWorld(server);
  const rooms = findRooms(server);

  function findCalls(who = '') {
    const calls = rooms.find(who);
    if (!calls.length) throw new RouteRefusal(404, { message: `${who} is in no call` });
    return calls;
  }

  return {
    'POST /api/v2/rtp2webrtc/offer/:conference': world.asUser(async (request, number) => {
      const { params, query } = request;
      const call = rooms.find(number).find(({ room }) => room.conference.number === params.conference);
      if (!call) throw new RouteRefusal(403, { message: 'You are not in this conference' });
      const offer = String((await readBody(request)).sdp);
      const sdp = await call.room.watch(call, { offer, quality: query.get('quality') ?? '' });
      return { json: { type: 'answer', sdp } };
    }),
    'POST /practice/info/:who': async (request) => {
      const { kind, headers } = (await request.json()) as { kind: string; headers: Headers };
      const statuses = await Promise.all(findCalls(request.params.who).map((call) => call.tell(kind, headers)));
      return { json: { statuses } };
    },
    'POST /practice/notify/:who': async ({ params, json }) => {
      const { who = '' } = params;
      const command = (await json()) as object;
      const numbers = new Set([who, ...rooms.find(who).map(({ number }) => number)]);
      const told = [...numbers].filter((number) => rooms.notify(number, command));
      if (!told.length) throw new RouteRefusal(404, { message: `${who} isn't there` });
    },
    'POST /practice/cut/:who': async (request) => {
      const { who = '' } = request.params;
      const { media, seconds } = await readBody(request);
      const wasThere = rooms.cutOff(who, { media: media === true, seconds: Number(seconds) || 0 });
      const hadRoomSocket = findRoomService(server).cut(who);
      const hadBoard = findWhiteboardRelay(server).cut(who, Number(seconds) || 0);
      if (!wasThere && !hadRoomSocket && !hadBoard && seconds === undefined)
        throw new RouteRefusal(404, { message: `${who} isn't there` });
    },
    'POST /practice/restart-whiteboards': async () => findWhiteboardRelay(server).restart(),
    'POST /practice/renew/:who': async ({ params }) => {
      const account = world.accounts.find(({ number }) => number === params.who);
      if (!account) throw new RouteRefusal(404, { message: `${params.who} has no account` });
      account.secret = randomUUID();
    },
    'POST /practice/present/:who': async (request) => {
      const isOn = (await readBody(request)).isOn === true;
      for (const call of findCalls(request.params.who)) {
        call.attendance.isCameraPresented = isOn && call.room.startContent(call);
        if (!isOn) call.room.endContent(call);
      }
    },
    'POST /practice/end/:who': async (request) => {
      const { cause } = await readBody(request);
      for (const call of findCalls(request.params.who)) call.end(Number(cause) || undefined);
    },
  };
}
