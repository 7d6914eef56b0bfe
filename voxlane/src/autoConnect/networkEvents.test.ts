/*
 * Runs the reconnector together with the real subscriber, with plain EventTargets standing in for
 * the window and the navigator's connection. Dispatching an event on them is all it takes to play
 * a network change.
 */
import { expect, test, vi } from 'vitest';

import { NetworkEventsReconnector } from './networkEventsReconnector';
import { createNetworkEventsSubscriber } from './networkEventsSubscriber';

const parameters = { getParameters: { sipServerIp: '10.0.0.1', sipServerUrl: 'server.test' } };

function createReconnector(options: Partial<ConstructorParameters<typeof NetworkEventsReconnector>[0]>) {
  const windowRef = new EventTarget();
  const connection = new EventTarget();
  const subscriber = createNetworkEventsSubscriber({ windowRef, navigatorRef: { connection } })!;
  const requestReconnect = vi.fn();
  const reconnector = new NetworkEventsReconnector({
    subscriber,
    requestReconnect,
    stopConnection: () => {},
    ...options,
  });
  reconnector.start(parameters);
  return {
    reconnector,
    requestReconnect,
    change: () => connection.dispatchEvent(new Event('change')),
    goOnline: () => windowRef.dispatchEvent(new Event('online')),
  };
}

test('each kind of event has a policy of its own', () => {
  const { requestReconnect, change, goOnline } = createReconnector({
    onChangePolicy: 'ignore',
    onOnlinePolicy: 'reconnect',
  });
  change();
  goOnline();
  expect(requestReconnect.mock.calls).toEqual([[parameters, 'network-online']]);
});

test('one probe at a time decides, and one that fails is a no', async () => {
  // The first probe finds the server, so nothing is requested. The second rejects, which must
  // count the same as an answer of false.
  const probe = vi.fn<() => Promise<boolean>>().mockResolvedValueOnce(true).mockRejectedValueOnce(new Error('lost'));
  const { reconnector, requestReconnect, change, goOnline } = createReconnector({ probe });
  change();
  // Arrives while the first probe is pending, so it gets no probe of its own and the count stays
  // at one.
  goOnline();
  await vi.waitFor(() => expect(probe).toHaveBeenCalledTimes(1));
  expect(requestReconnect).not.toHaveBeenCalled();
  change();
  await vi.waitFor(() => expect(requestReconnect.mock.calls).toEqual([[parameters, 'network-change']]));

  reconnector.stop();
  // After stop the event no longer reaches the reconnector, so the count stays at two.
  goOnline();
  expect(probe).toHaveBeenCalledTimes(2);
});

test('without a window there are no events of the network', () => {
  expect(createNetworkEventsSubscriber()).toBeUndefined();
});
