import { randomUUID } from 'node:crypto';

import { RouteRefusal, type Routes } from '../routes';
import type { Conference } from './conference';
import { asModerator, readBody } from './handlers';
import { createSilentAnswer } from './silentAnswer';
import type { World } from './world';

/** Browsers that take part in a conference. They have a place in it, but neither picture nor sound. */
export function createSurfoRoutes(world: World): Routes {
  const base = '/api/v2/conferences/:conference/surfo';
  /** Who operates a browser: by session, the newest one. */
  const operators = new Map<string, string>();

  function findSession({ sessions }: Conference, wanted: string | undefined) {
    const session = sessions.find(({ sessionId, number }) => sessionId === wanted || number === wanted);
    if (!session) throw new RouteRefusal(404, { message: 'There is no such browser' });
    return session;
  }

  const release = asModerator(world, (conference, { params }) => {
    operators.delete(findSession(conference, params.session).sessionId);
    return { json: {} };
  });

  return {
    [`POST ${base}` as const]: asModerator(world, (conference, { body }) => {
      const number = `surfo-${conference.sessions.length + 1}`;
      conference.sessions.push({ sessionId: randomUUID(), initialUrl: String(body.uri), number });
      conference.enter(number, String(body.title), { type: 'Surfo' });
      return { status: 201, json: { number } };
    }),
    [`GET ${base}/sessions` as const]: asModerator(world, ({ sessions }) => ({
      json: { sessions: sessions.map(({ sessionId, initialUrl }) => ({ sessionId, initialUrl })) },
    })),
    [`GET ${base}/:number/session` as const]: asModerator(world, (conference, { params }) => ({
      json: { sessionId: findSession(conference, params.number).sessionId },
    })),
    [`GET ${base}/config/ice-servers` as const]: world.asUser(() => ({ json: { iceServers: [] } })),
    [`POST ${base}/sessions/:session/connect` as const]: asModerator(world, (conference, { body, params }) => {
      findSession(conference, params.session);
      const { sdp } = body.sessionDescription as { sdp: string };
      return { json: { sessionDescription: { type: 'answer', sdp: createSilentAnswer(sdp) } } };
    }),
    [`GET ${base}/sessions/:session/operators/config` as const]: asModerator(world, (conference, { params }) => {
      findSession(conference, params.session);
      return { json: { heartbeatInterval: 10 } };
    }),
    [`POST ${base}/sessions/:session/operators` as const]: asModerator(world, (conference, { params }) => {
      const controlSessionId = randomUUID();
      operators.set(findSession(conference, params.session).sessionId, controlSessionId);
      return { status: 201, json: { controlSessionId } };
    }),
    [`POST ${base}/sessions/:session/operators/:operator/heartbeat` as const]: world.asUser(async (request) => {
      await readBody(request);
      const { session = '', operator } = request.params;
      if (operators.get(session) !== operator) throw new RouteRefusal(404, { message: 'Somebody else took over' });
      return { json: {} };
    }),
    [`DELETE ${base}/sessions/:session/operators/current` as const]: release,
    [`DELETE ${base}/sessions/:session/operators/:operator` as const]: release,
  };
}
