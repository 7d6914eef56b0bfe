/*
 * Checks the headers sent when a direct call is confirmed, for both directions and without a user.
 */
import { expect, test, vi } from 'vitest';

import { createCall } from '../testing/createCall';
import { PeerToPeerManager } from './peerToPeerManager';

// The caller's number comes first: 100 calling 700 gives p2p100to700, and 100 answering 700 gives
// p2p700to100. Without a user, nothing may be sent.
test.each([
  { answer: false, user: '100', room: 'p2p100to700' },
  { answer: true, user: '100', room: 'p2p700to100' },
  { answer: false, user: undefined, room: undefined },
])('both sides call their room by the same name: $room', ({ answer, user, room }) => {
  const { callManager } = createCall();
  const sendEnterRoom = vi.fn(async () => {});
  const connectionManager = { getUser: () => user };
  new PeerToPeerManager().subscribe({ apiManager: { sendEnterRoom }, connectionManager, callManager });
  // Must come before 'confirmed', as it supplies the number and direction from which the room name
  // is built.
  callManager.events.trigger('start-call', { number: '700', answer });
  callManager.events.trigger('confirmed', { originator: 'local', ack: null });
  const headers = [`x-webrtc-enter-room: ${room}`, 'x-webrtc-participant-name: 700', 'x-webrtc-is-direct-p2p: true'];
  expect(sendEnterRoom.mock.calls).toEqual(room ? [[headers]] : []);
});
