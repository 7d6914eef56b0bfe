/*
 * Checks that deleting a participant both ends the person's call and removes the entry from the
 * conference. It calls the route handler directly on a fresh world, with a real access token but a
 * hand-made request and a mocked call.
 */
import { expect, test, vi } from 'vitest';

import type { RouteRequest } from '../routes';
import { DisconnectCause } from './conference';
import { createParticipantRoutes } from './participantRoutes';
import { World } from './world';

test('who is taken off the list of participants is out of the call too', async () => {
  const world = new World({ host: 'server', url: 'https://server' });
  const { calls, participants } = world.findConference('3001');
  const end = vi.fn<(cause?: number) => void>();
  const call = { volume: 0, admit: vi.fn(), setDevice: vi.fn(), setSpectator: vi.fn(), stopPresenting: vi.fn(), end };
  // Registered under the participant's number, the key by which the call is found and ended.
  calls.set('2001', call);

  const authorization = `Bearer ${await world.tokens.issue('access', '1001')}`;
  const params = { conference: '3001', participant: '2001' };
  const request = { headers: { authorization }, params, body: async () => Buffer.alloc(0) };
  const remove = createParticipantRoutes(world)['DELETE /api/v1/participant/:conference/:participant'];
  await remove?.(request as unknown as RouteRequest);
  expect(end).toHaveBeenCalledWith(DisconnectCause.byModerator);
  expect(participants.has('2001')).toBe(false);
});
