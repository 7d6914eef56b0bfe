/*
 * Checks when `VideoSendingBalancerManager` starts and stops balancing, against a fake sender
 * whose calls can be counted. `createBalancer` returns a `confirm` that plays the confirmed peer
 * connection, and `told`, which lists the names of the balancer's events in the order they came.
 * The clock is faked, so the ten seconds of delay pass only as a test advances them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { VIDEO_BALANCER_EVENT_NAMES } from '../bus/statisticsEvents';
import { createCall } from '../testing/createCall';
import { createFakeConnection, FakeSender, FakeTrack } from '../testing/fakeMedia';
import { VideoSendingBalancerManager } from './videoSendingBalancerManager';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function createBalancer() {
  const { apiEvents, callManager } = createCall();
  const sender = new FakeSender(new FakeTrack({ width: 1280, height: 720 }));
  const connection = createFakeConnection(sender);
  // A plain object, so that a test can take the connection away in the middle.
  const call = {
    connection: connection as RTCPeerConnection | undefined,
    on: callManager.on,
    hasSavedBitrate: () => false,
  };
  const balancer = new VideoSendingBalancerManager(call, apiEvents);
  const told: string[] = [];
  balancer.onRace(VIDEO_BALANCER_EVENT_NAMES, (_payload, name) => told.push(name));
  const confirm = () => callManager.events.trigger('peerconnection:confirmed', connection);
  return { apiEvents, balancer, call, callManager, confirm, sender, told };
}

// The second confirmation at 5 seconds starts the delay over, so balancing begins at 15 seconds
// and not at 10. One millisecond earlier nothing has been set yet.
test('a call is balanced once it has settled, and heeds the server from then on', async () => {
  const { apiEvents, balancer, callManager, confirm, sender, told } = createBalancer();
  confirm();
  await vi.advanceTimersByTimeAsync(5000);
  confirm();
  await vi.advanceTimersByTimeAsync(9999);
  expect([balancer.isBalancingScheduled, sender.setCalls]).toEqual([true, 0]);
  await vi.advanceTimersByTimeAsync(1);
  expect([balancer.isBalancingScheduled, balancer.isBalancingActive, sender.setCalls]).toEqual([false, true, 1]);
  apiEvents.trigger('main-cam-control', { mainCam: 'PAUSEMAINCAM' });
  // Moves no time, but lets the promises behind the server's command settle.
  await vi.advanceTimersByTimeAsync(0);
  expect(sender.encoding).toMatchObject({ scaleResolutionDownBy: 200 });
  callManager.events.trigger('recv-session-started');
  // `parameters-updated` comes before `balancing-started`, because a start counts only once its
  // first balancing is done.
  expect([balancer.isBalancingActive, told]).toEqual([
    false,
    [
      'balancing-scheduled',
      'balancing-scheduled',
      'parameters-updated',
      'balancing-started',
      'parameters-updated',
      'balancing-stopped',
    ],
  ]);
});

test('nothing is balanced in a call that is over, or that ends meanwhile', async () => {
  const { balancer, call, callManager, confirm } = createBalancer();
  const end = () => callManager.events.trigger('ended', { originator: 'remote', message: null, cause: 'Terminated' });
  confirm();
  // The end comes during the delay and takes the scheduled start with it.
  end();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(balancer.isBalancingActive).toBe(false);

  // Here the end comes while the first balancing is still under way. The start resolves without an
  // error, but must not become active afterwards.
  const started = balancer.startBalancing();
  end();
  await started;
  expect(balancer.isBalancingActive).toBe(false);

  // A start by hand without a connection rejects, and leaves the manager inactive.
  call.connection = undefined;
  await expect(balancer.startBalancing()).rejects.toThrow('connection is not exist');
  expect(balancer.isBalancingActive).toBe(false);
});
