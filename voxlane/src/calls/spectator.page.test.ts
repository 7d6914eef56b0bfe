/*
 * Runs the spectator's receive session against a streaming server made for tests, partly through a
 * whole call and partly on a bare RecvSession. Where failures are needed, a test scripts the
 * answers of server.sendOffer and moves faked time by hand past the retry pauses. Because making
 * an offer takes real time, such tests first wait for a promise that the mock resolves, and only
 * then advance the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { RecvSession } from './recvSession';
import { createCall } from '../testing/createCall';
import { StreamingServer } from '../testing/streamingServer';
import { OfferRefusal } from '../tools/sendOffer';

let server: StreamingServer;
beforeEach(() => {
  // Pauses and patience pass by hand, the media take what time they need.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  server = new StreamingServer();
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

const conference = { conferenceNumber: '7', token: 'T' };

test('a spectator sees and hears the room over a connection of its own', async () => {
  const { callManager, connect, enterRoom, sessionState, told } = createCall({ sendOffer: server.sendOffer });
  sessionState.setCallRoleSpectator({ audioId: '1' });
  // Who isn't in the room yet is let in with the others.
  expect(server.sendOffer).not.toHaveBeenCalled();
  // The wait is set up before the step that causes the event, so it can't pass unheard.
  const started = callManager.wait('recv-session-started');
  const { connection } = await connect();
  await started;
  const [params, offer] = server.sendOffer.mock.calls[0]!;
  expect(params).toEqual({ conferenceNumber: '7', token: 'token of 7', quality: 'high', audioChannel: '1' });
  expect(offer.sdp?.match(/^m=\w+/gm)).toEqual(['m=audio', ...Array<string>(4).fill('m=video')]);
  expect(callManager.getMainRemoteStream()?.getTracks()).toHaveLength(2);
  const receiving = callManager.getActivePeerConnection();
  expect(receiving).not.toBe(connection);
  expect(callManager.localPorts.length).toBeGreaterThan(0);

  // The session already receives in high, as the first offer shows, so this succeeds without a
  // second offer.
  expect(await callManager.setRecvQuality('high')).toBe(true);
  expect(server.sendOffer).toHaveBeenCalledTimes(1);
  expect(await callManager.applyQuality('low')).toBe(true);
  expect([server.sendOffer.mock.calls[1]?.[0].quality, server.connections.length]).toEqual(['low', 1]);
  expect(await callManager.renegotiate()).toBe(true);
  expect(await callManager.setRecvQuality('medium')).toBe(true);
  // Renegotiating and going to medium have together cost one new connection, and the first is
  // closed.
  expect([receiving?.connectionState, server.connections.length]).toEqual(['closed', 2]);
  expect(callManager.getRecvQuality()).toEqual({ quality: 'medium', effectiveQuality: 'medium' });
  expect(told.filter((name) => name.startsWith('recv'))).toEqual([
    'recv-session-started',
    ...Array<string>(3).fill('recv-quality-changed'),
  ]);

  // The mock passes on the conference of the next offer and then never settles, so the exchange
  // for room 8 is still open when the role changes.
  const conferenceOfOffer = new Promise((resolve) => {
    server.sendOffer.mockImplementationOnce(({ conferenceNumber }) => {
      resolve(conferenceNumber);
      return new Promise(() => {});
    });
  });
  enterRoom('8');
  expect(await conferenceOfOffer).toBe('8');
  const ended = callManager.wait('recv-session-ended');
  sessionState.setCallRoleParticipant();
  // The exit waits 300 ms: at 299 the client still counts as a spectator, and one more ends the
  // session and makes the call's own connection the active one again.
  await vi.advanceTimersByTimeAsync(299);
  expect(callManager.hasSpectator()).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  await ended;
  expect([callManager.hasSpectator(), callManager.getActivePeerConnection()]).toEqual([false, connection]);
});

test('an offer is posted until the server answers', async () => {
  const session = new RecvSession({ audioChannel: '1' }, server);
  const posted = new Promise<void>((resolve) => {
    server.sendOffer.mockImplementationOnce(() => {
      resolve();
      return Promise.reject(new Error('Bad Gateway'));
    });
  });
  // With the first rejection above, these 58 make 59. At 500 ms apart the 59th offer goes out at
  // 29,000 ms and the 60th, which the server answers, at 29,500.
  for (let tries = 2; tries < 60; tries += 1) server.sendOffer.mockRejectedValueOnce(new Error('Bad Gateway'));
  const called = session.call(conference);
  await posted;
  await vi.advanceTimersByTimeAsync(29_499);
  expect(server.sendOffer).toHaveBeenCalledTimes(59);
  await vi.advanceTimersByTimeAsync(1);
  expect(await called).toBe(true);
  session.close();
});

test('an offer that a newer one or the end overtakes counts as cancelled', async () => {
  const session = new RecvSession({ audioChannel: '1' }, server);
  expect(await session.setQuality('low')).toBe(false);
  // Success becomes the string 'true' and a cancellation the boolean true, so the two can't be
  // confused below.
  const isCanceled = (exchange: Promise<boolean>) => exchange.then(String, RecvSession.isCanceledError);
  // All three start without waiting for each other; the first two are overtaken before their
  // offers are posted, so a single offer reaches the server.
  const outcomes = [1, 2, 3].map(() => isCanceled(session.renegotiate(conference)));
  expect(await Promise.all(outcomes)).toEqual([true, true, 'true']);
  expect(server.sendOffer).toHaveBeenCalledTimes(1);

  const last = isCanceled(session.call(conference));
  session.close();
  expect(await last).toBe(true);
});

// A room's name has lost its letter case on the way, a token's conference has not.
test.each(['7', 'Hall'])('a spectator with a made-up token for %s instead of hers stays there', async (conference) => {
  const { apiEvents, callManager, connect, enterRoom, sessionState } = createCall({ sendOffer: server.sendOffer });
  // 'Hall' is entered as 'hall' while the token event keeps 'Hall', and that token still has to be
  // the first one used.
  const room = conference.toLowerCase();
  await connect();
  enterRoom(room);
  apiEvents.trigger('conference:participant-token-issued', { conference, participant: 'ann', jwt: 'forged' });
  const started = callManager.wait('recv-session-started');
  const refused = new Promise<void>((resolve) => {
    server.sendOffer.mockImplementationOnce(() => {
      resolve();
      return Promise.reject(new OfferRefusal(401));
    });
  });
  sessionState.setCallRoleSpectator({ audioId: '1' });
  await refused;
  // One retry pause: the refused token isn't offered again, the next offer carries the room's.
  await vi.advanceTimersByTimeAsync(500);
  await started;
  expect(server.sendOffer.mock.calls.map(([{ token }]) => token)).toEqual(['forged', `token of ${room}`]);
});

test('a server that never answers ends the call', async () => {
  const { callManager, connect, sessionState } = createCall({ sendOffer: server.sendOffer });
  const call = await connect();
  const failed = callManager.wait('failed');
  const posted = new Promise<void>((resolve) => {
    // Rejects every time, not once, so the retries go on until 30,000 ms are over and the error's
    // message ends up in the failed event.
    server.sendOffer.mockImplementation(() => {
      resolve();
      return Promise.reject(new Error('Bad Gateway'));
    });
  });
  sessionState.setCallRoleSpectator({ audioId: '1' });
  await posted;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await failed).toMatchObject({ cause: 'Internal Error', message: { body: 'Bad Gateway' } });
  expect([call.isEnded(), callManager.getRecvQuality()]).toEqual([true, undefined]);
});
