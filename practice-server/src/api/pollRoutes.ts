/*
 * Keeps polls in memory and serves the routes to create, list, delete, start, vote on and close
 * them. All routes share one map that lives as long as the route table, so polls are gone after a
 * restart. A poll begins as 'created' and takes votes only while it is 'started'.
 */
import { randomUUID } from 'node:crypto';

import { type RouteRequest, RouteRefusal, type Routes } from '../routes';
import { type Body, readBody } from './handlers';
import type { World } from './world';

type Poll = { id: string; state: 'created' | 'started' | 'closed'; data: Body; votes: Map<string, Body> };

export function createPollRoutes(world: World): Routes {
  const polls = new Map<string, Poll>();
  // The poll's own id, state and votes come after the client's data, so fields of the same name in
  // it cannot replace them. Votes are sent without the numbers of the voters.
  const toWire = ({ id, state, data, votes }: Poll) => ({ ...data, id, state, votes: [...votes.values()] });

  function find({ params }: RouteRequest): Poll {
    const poll = polls.get(params.poll ?? '');
    if (!poll) throw new RouteRefusal(404, { message: 'There is no such poll' });
    return poll;
  }

  const setState = (state: Poll['state']) =>
    world.asUser((request) => {
      const poll = find(request);
      poll.state = state;
      return { json: toWire(poll) };
    });

  return {
    'GET /api/v2/pollings/polls': world.asUser(() => ({ json: [...polls.values()].map(toWire) })),
    'POST /api/v2/pollings/polls': world.asUser(async (request) => {
      const poll: Poll = { id: randomUUID(), state: 'created', data: await readBody(request), votes: new Map() };
      polls.set(poll.id, poll);
      return { status: 201, json: toWire(poll) };
    }),
    'DELETE /api/v2/pollings/polls/:poll': world.asUser((request) => void polls.delete(find(request).id)),
    'POST /api/v2/pollings/polls/:poll/votes': world.asUser(async (request, number) => {
      const poll = find(request);
      if (poll.state !== 'started') throw new RouteRefusal(422, { message: 'The poll is not open' });
      // Keyed by the voter's number, so a second vote replaces the first.
      poll.votes.set(number, await readBody(request));
      return { json: toWire(poll) };
    }),
    'POST /api/v2/pollings/polls/:poll/starts': setState('started'),
    'POST /api/v2/pollings/polls/:poll/closes': setState('closed'),
  };
}
