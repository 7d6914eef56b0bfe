/*
 * Builds the routes that make, read, change and delete conferences and that fill the lists and
 * forms around them. Creating and patching meet in `change`, which checks the PIN, brings the
 * participants in line with the list, applies the data and then tells the moderators who came or
 * went. The handlers work on the shared map `world.conferences`, so a change shows in the next
 * request.
 */
import { randomInt } from 'node:crypto';

import { findScenario } from '../rooms/scenarios';
import { RouteRefusal, type Routes } from '../routes';
import { type Conference, defaultSettings } from './conference';
import { asModerator, type Body, ok, readBody, refuseWhereDue, toNumbers, toText } from './handlers';
import type { World } from './world';

/** Conferences as such: made, changed, listed and removed. */
export function createConferenceRoutes(world: World): Routes {
  const answer = (conference: Conference) => ok({ conference: conference.toRecord() });

  // `own` is left out of the search, so a conference may send its present PIN again. A missing or
  // null PIN passes; without that test, another conference with a null PIN would count as a clash.
  function checkPin(pin: unknown, own?: Conference): void {
    const isTaken = [...world.conferences.values()].some((each) => each !== own && each.settings.pin === pin);
    if (pin != null && isTaken)
      throw new RouteRefusal(422, { message: `Pin code ${toText(pin)} is already used by another conference` });
  }

  /** Whoever is there stays, on the list or not. */
  function setMembers(conference: Conference, numbers: string[]): void {
    const { participants } = conference;
    // Deleting from a Map while walking through it is allowed. With 2003 and 2005 offline and the
    // list 2005, 2004, this drops 2003 and the loop below adds 2004.
    for (const { number, isOnline } of participants.values())
      if (!isOnline && !numbers.includes(number)) participants.delete(number);
    for (const number of numbers)
      if (!participants.has(number)) {
        // Entering and leaving at once puts a person on the list without being online. A number
        // that belongs to nobody known serves as its own name.
        conference.enter(number, world.findPerson(number)?.name ?? number);
        conference.leave(number);
      }
  }

  function change(conference: Conference, data: Body): Conference {
    checkPin(data.pin, conference);
    // In a room that refuses, the key alone counts, so sending null to clear the end is refused
    // too. A first end can still be set.
    if ('stopTime' in data && conference.plan.stopTime)
      refuseWhereDue(conference, 500, 'The end of this room is fixed');
    if (data.participants) setMembers(conference, toNumbers(data.participants));
    // Kept for the comparison below: from 1001, 1002 to 1001, 1003, the number 1003 hears of being
    // added, 1002 of being removed and 1001 nothing.
    const before = conference.settings.moderators;
    const after = conference.change(data).settings.moderators;
    const tell = (cmd: string, numbers: string[]) => {
      for (const number of numbers) world.telephony.notify(number, { cmd, conference: conference.number });
    };
    tell(
      'addedToListModerators',
      after.filter((number) => !before.includes(number)),
    );
    tell(
      'removedFromListModerators',
      before.filter((number) => !after.includes(number)),
    );
    return conference;
  }

  function create(data: Body, creator: string): Conference {
    // Checked before the conference exists, so that a refusal leaves nothing behind in the world.
    // `change` checks again, with the new conference excepted.
    checkPin(data.pin);
    // The Set drops repeats: creator 1001 with the list 1002, 1001 gives 1001, 1002.
    const moderators = [...new Set([creator, ...toNumbers(data.moderators)])];
    const conference = world.addConference({ creator });
    conference.state.recording = data.recording === true;
    // The merged list stands after the spread, so it replaces the one sent and the creator stays
    // in it.
    return change(conference, { ...data, moderators });
  }

  const asMember = (handle: (conference: Conference) => ReturnType<typeof ok>) =>
    world.asUser(({ params }) => handle(world.findConference(params.conference)));

  return {
    'GET /api/v1/conference/:conference': asMember(answer),
    'PATCH /api/v1/conference/:conference': asModerator(world, (conference, { body }) =>
      answer(change(conference, body)),
    ),
    'DELETE /api/v1/conference/:conference': asModerator(world, (conference) => {
      conference.stop();
      world.conferences.delete(conference.number);
    }),
    'POST /api/v1/conferences': world.asAccount(async (request, { number }) => ({
      status: 201,
      ...answer(create(await readBody(request), number)),
    })),
    'POST /api/v1/temporary_conference': world.asAccount(async (request, { number, profile }) => {
      const body = await readBody(request);
      if (!profile.allowGroupCall)
        throw new RouteRefusal(403, { data: { description: 'Access denied', message: 'Group calls are not allowed' } });
      // Set after the spread, so the body cannot turn this into a permanent conference.
      return answer(create({ ...body, temporary: true }, number));
    }),
    'GET /api/v2/participation/conferences': world.asAccount((_, { number }) => {
      const all = [...world.conferences.values()];
      const moderator = all.filter((each) => each.isModerator(number));
      // Moderators are left out here, so a conference appears in one of the two lists at most.
      const participant = all.filter((each) => !each.isModerator(number) && each.participants.has(number));
      const toList = (list: Conference[]) => list.map((each) => each.toListEntry());
      return { json: { moderator: toList(moderator), participant: toList(participant) } };
    }),
    'GET /api/v2/conferences/createInfo': world.asAccount((_, { number, name, email }) => ({
      json: {
        defaultSetting: defaultSettings(),
        moderators: [{ number, description: name }],
        pin: null,
        email,
        emailEnabled: true,
        permanentConferenceExists: [...world.conferences.values()].some(
          ({ creator, plan }) => creator === number && !plan.temporary,
        ),
      },
    })),
    'GET /api/v2/conferences/pin': world.asAccount(() => {
      const taken = new Set([...world.conferences.values()].map(({ settings }) => settings.pin));
      // The upper bound is exclusive, so this gives 1000 to 9999. The PIN is not reserved:
      // `checkPin` decides when the conference is saved.
      let pin = randomInt(1000, 10_000);
      while (taken.has(pin)) pin = randomInt(1000, 10_000);
      return { json: { pin } };
    }),
    'GET /api/v2/conferences/:conference/features': asMember(({ number, settings }) => ({
      json: {
        hasChat: settings.chat,
        allowRequestWord: settings.allowRequestWord,
        allowSpectators: true,
        videoWatermark: findScenario(number)?.hasVideoWatermark ?? false,
        allowWhiteboard: settings.allowWhiteboard,
        allowReactions: settings.allowReactions,
        allowRemoteControl: true,
        surfoEnabled: true,
      },
    })),
    'GET /api/v2/participation/availableConnections': world.asAccount(({ query }) => {
      const [search, offset, limit] = [query.get('search') ?? '', query.get('offset') ?? 0, query.get('limit') ?? 20];
      const conference = world.conferences.get(query.get('conferenceModerators') ?? '');
      const rank = ({ number }: { number: string }) => (conference?.isModerator(number) ? 0 : 1);
      // `toSorted` leaves `world.people` as it is. The sort is stable, so moderators come first
      // and the order within both groups stays; if no conference is found, nothing moves.
      const found = world.people
        .toSorted((one, other) => rank(one) - rank(other))
        .map(({ number, name }) => ({ number, description: name }))
        .filter((each) => `${each.number} ${each.description}`.toLowerCase().includes(search.toLowerCase()));
      // Query values are text, hence the conversion: as text, '20' + '20' would be '2020' instead
      // of 40.
      return { json: found.slice(Number(offset), Number(offset) + Number(limit)) };
    }),
  };
}
