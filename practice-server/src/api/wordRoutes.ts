/*
 * Handles requests to speak: a participant asks, withdraws or looks at the time left, and a
 * moderator accepts or rejects. The state is one word per account number in the conference's
 * words, either waiting or accepted. The wrappers own and ofOther find the conference, check that
 * the path fits its kind, and pass on to ask, end, accept or reject, so both path families share
 * one behaviour.
 */
import { findScenario } from '../rooms/scenarios';
import { type RouteHandler, RouteRefusal, type Routes } from '../routes';
import type { Conference } from './conference';
import { asModerator, now } from './handlers';
import type { World } from './world';

/**
 * In seconds. It is the waiting time of a request unless the scenario sets another, and the length
 * of a granted turn.
 */
const TURN = 120;

/** Requests to speak. Webcasts answer under the older paths only, and the others under the newer ones. */
export function createWordRoutes(world: World): Routes {
  function checkPath(conference: Conference, isWebcastPath: boolean): void {
    if (conference.isWebcast !== isWebcastPath) throw new RouteRefusal(404);
  }

  // Wraps an action a user takes on their own request: the number comes from the login, not from
  // the path.
  const own = (isWebcastPath: boolean, act: (conference: Conference, number: string) => ReturnType<RouteHandler>) =>
    world.asUser(({ params }, number) => {
      const conference = world.findConference(params.conference);
      checkPath(conference, isWebcastPath);
      return act(conference, number);
    });

  const ofOther = (isWebcastPath: boolean, act: (conference: Conference, account: string) => void) =>
    asModerator(world, (conference, { params }) => {
      checkPath(conference, isWebcastPath);
      const { account = '' } = params;
      // Applies to waiting and accepted words alike, so a moderator can also reject somebody who
      // was accepted before.
      if (!conference.words.has(account)) throw new RouteRefusal(422, { message: 'Nobody asked under this number' });
      act(conference, account);
    });

  function ask(conference: Conference, number: string) {
    const participant = conference.participants.get(number);
    // Being listed is not enough: the participant must be online or watch as a viewer. This check
    // comes before the scenario's refusal, so an outsider gets 422 even where everybody is
    // refused.
    if (!participant || !(participant.isOnline || conference.isViewer(number)))
      throw new RouteRefusal(422, { code: 'webcast.accountMustBeAddedToConference' });
    const { isRefusing, wordSeconds = TURN } = findScenario(conference.number) ?? {};
    if (isRefusing) throw new RouteRefusal(403, { message: 'Access denied' });
    const word = { isAccepted: false, until: now() + wordSeconds };
    conference.words.set(number, word);
    // Compares the object, not just the number. If somebody withdraws and asks again, or is
    // accepted meanwhile, another word stands there and the old timer leaves it alone. The timer
    // is unreferenced so that it does not keep the process running.
    setTimeout(() => conference.words.get(number) === word && end(conference, number), wordSeconds * 1000).unref();
    Object.assign(participant, { requestWord: true, requestWordTs: now() });
    return { json: { timeLeft: wordSeconds } };
  }

  function end(conference: Conference, number: string): void {
    conference.words.delete(number);
    // The participant may have left the conference already; the changes then go to a throwaway
    // object.
    Object.assign(conference.participants.get(number) ?? {}, { requestWord: false, requestWordTs: undefined });
  }

  const tell = (number: string, cmd: string, conference: Conference) =>
    world.telephony.notify(number, { cmd, body: { conference: conference.number } });

  function reject(conference: Conference, number: string): void {
    end(conference, number);
    tell(number, 'ParticipationRequestRejected', conference);
  }

  function accept(conference: Conference, number: string): void {
    // Clears the request and its flags first, then stores a fresh word with a full turn. Ending
    // after that would delete the turn just granted.
    end(conference, number);
    tell(number, 'ParticipationRequestAccepted', conference);
    conference.words.set(number, { isAccepted: true, until: now() + TURN });
  }

  return {
    'POST /api/v2/conferences/:conference/participations': own(false, ask),
    'DELETE /api/v2/conferences/:conference/participations': own(false, end),
    'GET /api/v2/conferences/:conference/participations': own(false, ({ words }, number) => {
      const word = words.get(number);
      // Without a word this is 0 minus now, which the lower bound lifts to 0; a word past its end
      // gives 0 as well.
      const timeLeft = Math.max((word?.until ?? 0) - now(), 0);
      return { json: { timeLeft, active: word?.isAccepted ?? false, status: word !== undefined && !word.isAccepted } };
    }),
    'PUT /api/v2/conferences/:conference/participations/:account': ofOther(false, accept),
    'DELETE /api/v2/conferences/:conference/participations/:account': ofOther(false, reject),

    'POST /api/v2/webcast/:conference/participation': own(true, ask),
    'DELETE /api/v2/webcast/:conference/participation': own(true, end),
    'POST /api/v2/webcast/:conference/participation/:account/accept': ofOther(true, accept),
    'DELETE /api/v2/webcast/:conference/participation/:account': ofOther(true, reject),
    'PUT /api/v2/webcast/:conference/move/:account': asModerator(world, (conference, { params }) => {
      const participant = conference.participants.get(params.account ?? '');
      if (!participant) throw new RouteRefusal(404, { message: 'There is no such participant' });
      // Uses the participant's own number and name, so the one moved counts as a viewer and not
      // the moderator who asked.
      conference.watch(participant.number, participant.displayName);
      tell(participant.number, 'ParticipantMovedToWebcast', conference);
    }),
  };
}
