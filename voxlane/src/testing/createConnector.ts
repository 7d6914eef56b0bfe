import { vi } from 'vitest';

import type { SipConnectorOptions } from '../connector/connectorOptions';
import { SipConnector } from '../connector/sipConnector';
import { createRequest } from './createRequest';
import { FakeServer } from './fakeServer';
import { FakeUserAgent } from './fakeUserAgent';

/** A whole connector under fake timers, with all that it told so far. */
export function createConnector(options?: SipConnectorOptions) {
  const server = new FakeServer();
  const connector = new SipConnector({ Telvon: server.telvon }, options);
  // The connection is real, and its calls are played.
  const userAgent = new FakeUserAgent();
  connector.connectionManager.getUaProtected = () => userAgent.asUserAgent();
  const told: string[] = [];
  connector.onRace(connector.events.names, (_payload, name) => told.push(name));
  /** Runs until the call is up. */
  const call = async (redial?: { autoRedial?: boolean }) => {
    const started = connector.call({ number: '700' }, redial);
    await vi.advanceTimersByTimeAsync(0);
    userAgent.calls.at(-1)!.confirm();
    await started;
    return userAgent.calls.at(-1)!;
  };
  const receiveInfo = (type: string, headers: Record<string, string>) =>
    connector.callManager.events.trigger('newInfo', {
      originator: 'remote',
      info: undefined,
      request: createRequest({ 'Content-Type': `application/pelora.webrtc.${type}`, ...headers }),
    });
  return { call, connector, receiveInfo, server, told, userAgent };
}
