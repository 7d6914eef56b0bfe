/*
 * Drives one CallSessionState through real event sets and its role setters, and counts with a mock
 * how often a listener hears of a new snapshot.
 */
import { expect, test, vi } from 'vitest';

import { API_EVENT_NAMES, type ApiEvents } from '../bus/apiEvents';
import { EventSet } from '../bus/eventSet';
import { CallSessionState } from './callSessionState';

test('a change is told once, and only if it is one', () => {
  const apiEvents = new EventSet<ApiEvents>(API_EVENT_NAMES);
  const state = new CallSessionState();
  state.subscribeToApiEvents(apiEvents);
  const listener = vi.fn();
  state.subscribe(listener);

  // The license is 'VIDEO' from the start, so this becomes the one deduplicated change; the camera
  // event after it has no handler and is not counted at all.
  apiEvents.trigger('use-license', 'VIDEO');
  apiEvents.trigger('admin:start-main-cam', { isSyncForced: true });
  expect(listener).not.toHaveBeenCalled();
  apiEvents.trigger('admin:stop-mic', { isSyncForced: true });
  apiEvents.trigger('use-license', 'AUDIO');
  expect(state.getSnapshot()).toMatchObject({ license: 'AUDIO', isDuplexSendingMediaMode: true });

  state.setCallRoleSpectator({ audioId: '1' }, false);
  state.setCallRoleSpectator({ audioId: '1' }, true);
  // Without a new role, the permission to send comes with the next change.
  expect(state.getSnapshot().derived.isAvailableSendingMedia).toBe(false);
  state.setCallRoleSpectator({ audioId: '2' });
  expect(state.getSnapshot().derived).toEqual({
    isSpectatorAny: true,
    isRecvSessionExpected: true,
    isAvailableSendingMedia: true,
  });
  expect(listener).toHaveBeenCalledTimes(4);
  expect(state.getDiagnostics()).toEqual({ emitsTotal: 4, dedupedTotal: 1, subscribersCount: 1 });

  state.reset();
  expect(state.getSnapshot()).toMatchObject({ license: 'VIDEO', role: { type: 'participant' } });
  state.stop();
  apiEvents.trigger('use-license', 'AUDIO');
  // Five calls, one more than before the reset: role, license and mode went back in a single
  // change, and the event after stop added none.
  expect([listener.mock.calls.length, state.getSnapshot().license]).toEqual([5, 'VIDEO']);
});
