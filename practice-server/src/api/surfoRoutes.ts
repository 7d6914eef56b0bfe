/*
 * Lets a moderator put a remote browser into a conference, connect to it by an SDP offer and
 * answer, and take control of it. Each browser lives in its conference's sessions, while the
 * operators map remembers who controls it. Creating comes first, then connecting or registering as
 * operator, then heartbeats until release or takeover. closeRemoteBrowsers ends them all.
 */
import { randomUUID } from 'node:crypto';

import { RemoteBrowser } from '../remoteBrowser/RemoteBrowser';
import { RouteRefusal, type Routes } from '../routes';
import type { Conference } from './conference';
import { asModerator, readBody, refuseWhereDue, toText } from './handlers';
import type { World } from './world';

/** Browsers that take part in a conference. A moderator can connect to one, see it and drive it. */
export function createSurfoRoutes(world: World): Routes {
  const base = '/api/v2/conferences/:conference/surfo';
  /** Who operates a browser: by session, the newest one. */
  const operators = new Map<string, string>();

  // Takes either the session id or the participant number, since some routes carry one and some
  // the other. The sessions map is keyed by number, so an id is found by going through the values.
  function findSession({ sessions }: Conference, wanted: string | undefined) {
    const session = [...sessions.values()].find(({ sessionId, number }) => sessionId === wanted || number === wanted);
    if (!session) throw new RouteRefusal(404, { message: 'There is no such browser' });
    return session;
  }

  // Looks up the browser first, so an unknown one gets a 404. Releasing a browser that nobody
  // operates still succeeds, because deleting a missing key does nothing.
  const release = asModerator(world, (conference, { params }) => {
    operators.delete(findSession(conference, params.session).sessionId);
    return { json: {} };
  });

  return {
    [`POST ${base}` as const]: asModerator(world, (conference, { body }) => {
      // Stands before the counter and the new browser, so a refused request leaves neither behind.
      refuseWhereDue(conference, 500, 'This room takes no browser');
      // The counter goes up with each browser and yields its number: from 0, the first becomes
      // surfo-1 and the second surfo-2.
      conference.sessionCount += 1;
      const number = `surfo-${conference.sessionCount}`;
      const initialUrl = toText(body.uri);
      const browser = new RemoteBrowser(initialUrl, toText(body.resolution));
      conference.sessions.set(number, { sessionId: randomUUID(), initialUrl, number, browser });
      conference.enter(number, String(body.title), { type: 'Surfo' });
      return { status: 201, json: { number } };
    }),
    [`GET ${base}/sessions` as const]: asModerator(world, ({ sessions }) => ({
      json: { sessions: [...sessions.values()].map(({ sessionId, initialUrl }) => ({ sessionId, initialUrl })) },
    })),
    [`GET ${base}/:number/session` as const]: asModerator(world, (conference, { params }) => ({
      json: { sessionId: findSession(conference, params.number).sessionId },
    })),
    [`GET ${base}/config/ice-servers` as const]: world.asUser(() => ({ json: { iceServers: [] } })),
    [`POST ${base}/sessions/:session/connect` as const]: asModerator(world, async (conference, { body, params }) => {
      const { browser } = findSession(conference, params.session);
      const offer = body.sessionDescription as { sdp?: unknown } | undefined;
      // A failed connect, for instance on a malformed offer, is turned into a 400 here.
      const sdp = await browser.connect(toText(offer?.sdp)).catch(() => {
        throw new RouteRefusal(400, { message: 'The offer could not be answered' });
      });
      return { json: { sessionDescription: { type: 'answer', sdp } } };
    }),
    [`GET ${base}/sessions/:session/operators/config` as const]: asModerator(world, (conference, { params }) => {
      // Called for its refusal alone: an unknown browser gets a 404 instead of a configuration.
      findSession(conference, params.session);
      return { json: { heartbeatInterval: 10 } };
    }),
    [`POST ${base}/sessions/:session/operators` as const]: asModerator(world, (conference, { params }) => {
      const controlSessionId = randomUUID();
      // Overwrites the operator before, whose next heartbeat no longer matches and is answered
      // with 404. That is how a takeover becomes known to the one who lost control.
      operators.set(findSession(conference, params.session).sessionId, controlSessionId);
      return { status: 201, json: { controlSessionId } };
    }),
    [`POST ${base}/sessions/:session/operators/:operator/heartbeat` as const]: world.asUser(async (request) => {
      await readBody(request);
      const { session = '', operator } = request.params;
      // Compares with the map directly, without findSession, so the path must hold the session id
      // here and not the participant number.
      if (operators.get(session) !== operator) throw new RouteRefusal(404, { message: 'Somebody else took over' });
      return { json: {} };
    }),
    [`DELETE ${base}/sessions/:session/operators/current` as const]: release,
    [`DELETE ${base}/sessions/:session/operators/:operator` as const]: release,
  };
}

/**
 * Closes the browsers but leaves them in their sessions.
 */
export function closeRemoteBrowsers({ conferences }: World): void {
  for (const { sessions } of conferences.values()) for (const { browser } of sessions.values()) browser.close();
}
