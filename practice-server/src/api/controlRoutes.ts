/*
 * Builds the routes by which moderators steer a conference: start and stop, layout, presentations,
 * recording, lecturer, players, spectators and audio channels. Apart from the reading of audio
 * channels, they pass through `asModerator`, which finds the conference and checks the right
 * before a handler runs. Simple switches are made by `set`, and changes of the layout by
 * `changeLayout`, which may refuse first. The results stay on the conference object, in its state,
 * plan, participants or calls.
 */
import type { Routes } from '../routes';
import type { Conference } from './conference';
import { asModerator, type Body, ok, refuseWhereDue, toNumbers } from './handlers';
import type { World } from './world';

type State = Conference['state'];

/** What moderators do with a running conference as a whole. */
export function createControlRoutes(world: World): Routes {
  // `void` keeps the altered state from becoming the route's answer. With an empty change, the
  // route still checks the moderator but alters nothing.
  const set = (change: Partial<State>) =>
    asModerator(world, (conference) => void Object.assign(conference.state, change));
  const changeLayout = (change: (conference: Conference, body: Body) => unknown) =>
    asModerator(world, (conference, { body }) => {
      // Stands before the change, so a refused request leaves the layout untouched. What `change`
      // returns is dropped, be it a conference or a boolean.
      refuseWhereDue(conference, 500, 'The layout of this room is fixed');
      change(conference, body);
    });

  return {
    'POST /api/v1/start_conference': asModerator(world, ({ plan }) => void (plan.active = true)),
    'POST /api/v1/stop_conference': asModerator(world, (conference) => {
      conference.stop();
      // It was made for this one time, or is cancelled before it began.
      if (conference.plan.temporary) world.conferences.delete(conference.number);
      return ok({ stopConference: true });
    }),
    'POST /api/v1/mosaic': changeLayout((conference, { mosaic }) => conference.change({ mosaic })),
    'POST /api/v1/enable_lecturer_mode': changeLayout(({ state }) => (state.lecturerMode = true)),
    'POST /api/v1/disable_lecturer_mode': changeLayout(({ state }) => (state.lecturerMode = false)),
    'POST /api/v1/enable_presentation': set({ presentation: true }),
    'POST /api/v1/disable_presentation': asModerator(world, ({ state, calls }) => {
      // The flag belongs to the conference, while a presentation under way belongs to a call, so
      // both are dealt with.
      state.presentation = false;
      for (const call of calls.values()) call.stopPresenting();
    }),
    'POST /api/v1/start_recording': asModerator(world, (conference) => {
      refuseWhereDue(conference, 507, 'There is no space left for recordings');
      conference.state.recording = true;
    }),
    'POST /api/v1/stop_recording': set({ recording: false }),
    'POST /api/v1/disable_webcast': set({ webcast: false }),
    'POST /api/v1/appoint_lecturer': asModerator(world, ({ participants }, { body }) => {
      // Writes to all participants, so naming a new lecturer also takes the role from the old one.
      // A number that nobody here has leaves the conference without a lecturer.
      for (const participant of participants.values()) participant.isLecturer = participant.number === body.participant;
    }),
    'POST /api/v1/enable_pvp': set({}),
    'POST /api/v1/players': asModerator(world, (conference, { body }) => {
      // The number comes from the present size: with four participants the film enters as
      // player-4.
      conference.enter(`player-${conference.participants.size}`, String(body.video), { type: 'Player' });
    }),
    'PATCH /api/v1/webcast/:conference': asModerator(world, (conference, { body }) => void conference.change(body)),
    'PATCH /api/v2/spectators/:conference': asModerator(world, ({ participants, calls }, { body }) => {
      // Only a literal true makes spectators; another value, or none, takes the role back.
      const isSpectator = body.makeSpectators === true;
      for (const number of toNumbers(body.channels)) {
        // The list entry and the call are looked up separately, since someone can be listed
        // without being connected. Unknown numbers are passed over.
        const participant = participants.get(number);
        if (participant) participant.params.spectator = isSpectator;
        calls.get(number)?.setSpectator(isSpectator);
      }
    }),
    'GET /api/v2/conference/:conference/audioChannels': world.asUser(({ params }) => ({
      json: world.findConference(params.conference).audioChannels,
    })),
    'PATCH /api/v2/conference/:conference/audioChannels': asModerator(world, (conference, { body }) => {
      // Merges at the top level only: a body with an empty `private` list empties that list and
      // leaves `public` as it was.
      conference.audioChannels = { ...conference.audioChannels, ...body };
    }),
  };
}
