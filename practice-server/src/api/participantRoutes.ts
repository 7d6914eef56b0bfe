/*
 * Builds the table of routes that list a conference's participants and let moderators call, add,
 * mute, move, admit or remove them. Handlers are wrapped either for any signed-in user or for
 * moderators, and the latter receive the conference already looked up. They change the shared
 * conference objects of the world directly, so the next listing shows the result. What happens to
 * a person often has two sides, the listed participant and a call that may not exist, and both are
 * kept in step here.
 */
import { setTimeout } from 'node:timers/promises';

import { findScenario } from '../rooms/scenarios';
import { RouteRefusal, type Routes } from '../routes';
import { type Conference, DisconnectCause, type Participant } from './conference';
import { stirCrowd } from './crowd';
import { asModerator, now, ok, readBody, refuseWhereDue, toNumbers } from './handlers';
import type { World } from './world';

/** Milliseconds after which a request is answered though the phone still rings, since clients wait for 10 s. */
const PATIENCE = 7000;
const NUMBER = /^[\w.-]+(@[\w.-]+)?$/;
const WRONG_NUMBER = '"Number must contain only letters (a-z), digits (0-9) and symbols(._-)"';

/** Who is in a conference, and what moderators do with them. */
export function createParticipantRoutes(world: World): Routes {
  // Shapes a participant for clients. The interpreter channel is left out, as it has routes of its
  // own.
  const toWire = (conference: Conference, participant: Participant) => {
    const { interpreterChannel: _, ...wire } = participant;
    // The louder of the stored volume and that of the live call counts: 0 stored and 40 in the
    // call gives 40. Without a call the stored one stands.
    const volume = Math.max(participant.volume, conference.calls.get(participant.number)?.volume ?? 0);
    return { ...wire, volume, isModerator: conference.isModerator(participant.number) };
  };

  function find(conference: Conference, number: string | undefined): Participant {
    const participant = conference.participants.get(number ?? '');
    if (!participant) throw new RouteRefusal(404, { message: 'There is no such participant' });
    return participant;
  }

  // Gives the conference to list. A crowded one is created on its first listing, with every
  // account as moderator, and stirred on each listing after that too.
  function findListed(number = ''): Conference {
    if (!findScenario(number)?.isCrowded) return world.findConference(number);
    const moderators = world.accounts.map((account) => account.number);
    const conference =
      world.conferences.get(number) ?? world.addConference({ number }).change({ active: true, moderators });
    stirCrowd(conference);
    return conference;
  }

  // Makes a moderator route that applies one change to each number in the body, in order. An
  // unknown number stops it with 404, and the people before it keep their change.
  const forEach = (change: (participant: Participant, conference: Conference) => void) =>
    asModerator(world, (conference, { body }) => {
      for (const number of toNumbers(body.participants)) change(find(conference, number), conference);
    });

  const setDevice = (device: 'mic' | 'camera', isOn: boolean) =>
    forEach(({ number, params }, conference) => {
      // Only switching off can be refused, so switching on skips this check.
      if (!isOn) refuseWhereDue(conference, 500, 'Nobody can be muted in this room');
      // The flag is set even when the person has no call, so that listings show it. The call is
      // told only if there is one.
      params[device] = isOn;
      conference.calls.get(number)?.setDevice(device, isOn);
    });

  const setShown = (showOnMosaic: number) =>
    forEach((participant, conference) => {
      refuseWhereDue(conference, 406, 'The layout of this room is fixed');
      participant.showOnMosaic = showOnMosaic;
    });

  const channelsPath = '/api/v2/conference/:conference/participant/:participant/audioChannels';
  return {
    'GET /api/v1/participants/:conference': world.asUser(({ params, query }) => {
      const conference = findListed(params.conference);
      const all = [...conference.participants.values()];
      // With any other filter, or none, only those online are listed.
      const found = query.get('filter') === 'withAnonymousEnabled' ? all : conference.online;
      const offset = Number(query.get('offset') ?? 0);
      // The total in the header is taken before this cut. With 45 found, offset 20 and limit 10,
      // entries 20 to 29 are sent and the header says 45. Without a limit the rest follows, since
      // slice stops at the end.
      const participants = found.slice(offset, offset + Number(query.get('limit') ?? found.length));
      return {
        headers: { 'X-Total-Count': String(found.length) },
        json: {
          currentTimestamp: now(),
          purgatory: [...conference.purgatory].map(([number, name]) => ({ number, name })),
          data: {
            participants: participants.map((participant) => toWire(conference, participant)),
            totalOnline: conference.online.length,
            maxParticipants: all.length > 100 ? 2000 : 100,
          },
        },
      };
    }),
    'GET /api/v1/participant/:conference/:participant': world.asUser(({ params }) => {
      const conference = world.findConference(params.conference);
      return ok({ participant: toWire(conference, find(conference, params.participant)) });
    }),
    'DELETE /api/v1/participant/:conference/:participant': asModerator(world, (conference, { params }) => {
      const { participant = '' } = params;
      conference.leave(participant, DisconnectCause.byModerator);
      // Disconnecting alone does not do this: here the person also disappears from the list.
      conference.participants.delete(participant);
    }),
    'POST /api/v1/call': asModerator(world, (conference, { body }) => {
      const numbers = toNumbers(body.participants);
      // All numbers are tested before the first call, so one wrong number means that nobody is
      // rung. The refusal names each wrong one with its reason.
      const wrong = numbers.filter((number) => !NUMBER.test(number));
      if (wrong.length) {
        const participants = Object.fromEntries(wrong.map((number) => [number, WRONG_NUMBER]));
        throw new RouteRefusal(400, { message: 'Wrong number', data: { participants } });
      }
      // Not awaited, so the answer goes out while the phones still ring.
      for (const number of numbers) void world.callIn(conference, number);
    }),
    'POST /api/v1/participants': asModerator(world, (conference, { body }) => {
      // Brings both forms to one: '2004' becomes number '2004' with call false.
      const entries = (body.participants as (string | { number: string; call: boolean })[]).map((entry) =>
        typeof entry === 'string' ? { number: entry, call: false } : entry,
      );
      // Form is checked first (422), then existence (404), both before anyone is entered, so a
      // refused request changes nothing.
      if (entries.some(({ number }) => !NUMBER.test(number))) throw new RouteRefusal(422, { message: 'Wrong number' });
      if (entries.some(({ number }) => !world.findPerson(number)))
        throw new RouteRefusal(404, { message: 'There is no such participant' });
      // Those not to be called are entered and at once marked as not online, so they are listed
      // without being present.
      for (const { number, call: isCalled } of entries) {
        if (isCalled) void world.callIn(conference, number);
        else conference.enter(number, world.findPerson(number)?.name ?? number).isOnline = false;
      }
    }),
    'POST /api/v1/fast_call': asModerator(world, async (conference, { body }) => {
      const number = String(body.number);
      if (!world.findPerson(number)) return ok({ call: { response: 'fail', number } });
      // Whichever settles first decides. The timer yields true, so a phone still ringing after 7
      // seconds is answered with 'ok', and 'noanswer' needs a false from the call before that.
      // Losing the race does not stop the call, and the unreferenced timer does not hold the
      // process open.
      const isTaken = await Promise.race([
        world.callIn(conference, number),
        setTimeout(PATIENCE, true, { ref: false }),
      ]);
      return ok({ call: { response: isTaken ? 'ok' : 'noanswer', number } });
    }),
    'POST /api/v1/move': asModerator(world, (conference, { body }) => {
      for (const { from, participant } of body.participants as { from: string; participant: string }[]) {
        // If the conference to leave does not exist, this step is skipped and the person is still
        // called into the new one.
        world.conferences.get(from)?.leave(participant);
        void world.callIn(conference, participant);
      }
    }),
    'POST /api/v1/disconnect': forEach(({ number }, conference) =>
      conference.leave(number, DisconnectCause.byModerator),
    ),
    'POST /api/v1/disable_mic': setDevice('mic', false),
    'POST /api/v1/enable_mic': setDevice('mic', true),
    'POST /api/v1/disable_camera': setDevice('camera', false),
    'POST /api/v1/enable_camera': setDevice('camera', true),
    'POST /api/v1/participants/hide': setShown(0),
    'POST /api/v1/participants/show': setShown(1),
    'PATCH /api/v1/watermark/:conference/:participant': asModerator(world, (conference, { body, params }) => {
      refuseWhereDue(conference, 500, 'The captions of this room are fixed');
      find(conference, params.participant).watermark = String(body.watermark);
    }),
    // 401 tells a client that it is in no conference any more; it asks until then.
    'POST /api/v2/participants/self/disconnect': world.asUser((_, number) => {
      // A user may be online in several conferences, and all of them are left.
      const left = [...world.conferences.values()].filter(({ online }) =>
        online.some((each) => each.number === number),
      );
      if (!left.length) throw new RouteRefusal(401, { message: 'You are in no conference' });
      for (const conference of left) conference.leave(number);
      return { json: {} };
    }),
    'POST /api/v2/conferences/:conference/connections/:account': asModerator(world, (conference, { params }) => {
      const { account = '' } = params;
      const name = conference.purgatory.get(account);
      // Compared with undefined because an empty name still means that somebody waits.
      if (name === undefined) throw new RouteRefusal(404, { message: 'Nobody waits under this number' });
      conference.purgatory.delete(account);
      // A number that the world does not know, such as a guest's, enters as anonymous.
      conference.enter(account, name, { isAnonymous: !world.findPerson(account) });
      conference.calls.get(account)?.admit();
    }),
    'DELETE /api/v2/conferences/:conference/connections/:account': asModerator(world, (conference, { params }) => {
      const { account = '' } = params;
      // Serves both those who wait and those already inside: deleting a number that is not waiting
      // does nothing.
      conference.purgatory.delete(account);
      conference.leave(account, DisconnectCause.byModerator);
    }),
    [`GET ${channelsPath}` as const]: world.asUser(({ params }) => {
      // An unknown participant is answered with null here, not with 404.
      const participant = world.findConference(params.conference).participants.get(params.participant ?? '');
      return { json: { interpreterChannel: participant?.interpreterChannel ?? null } };
    }),
    [`PATCH ${channelsPath}` as const]: world.asUser(async (request) => {
      const { conference, participant } = request.params;
      Object.assign(find(world.findConference(conference), participant), await readBody(request));
    }),
  };
}
