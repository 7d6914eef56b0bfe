import * as telvon from '@pelora/telvon';
import { inject, onTestFinished } from 'vitest';

import type { ConnectionParameters } from '../connection/connectionParameters';
import type { SipConnectorOptions } from '../connector/connectorOptions';
import { SipConnector } from '../connector/sipConnector';
import { SipConnectorFacade } from '../connector/sipConnectorFacade';

const host = inject('practiceServer');

/** What a client of the practice server connects with. Without an account it comes as a guest. */
export const toServer = (parameters: Partial<ConnectionParameters> = {}): ConnectionParameters => ({
  sipServerIp: '127.0.0.1',
  sipServerUrl: host,
  ...parameters,
});

/** A whole connector with its real user agent. */
export function createClient(options?: SipConnectorOptions) {
  const connector = new SipConnector({ Telvon: telvon }, options);
  onTestFinished(async () => {
    await connector.stopAutoConnect();
    await connector.disconnect();
  });
  return { connector, facade: new SipConnectorFacade(connector) };
}

/** Asks the practice server as the moderator of its rooms. */
export async function moderate(method: string, path: string, body?: object): Promise<unknown> {
  const ask = async (how: string, where: string, what?: object, token = '') => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
    const answer = await fetch(`https://${host}${where}`, { method: how, headers, body: JSON.stringify(what) });
    const text = await answer.text();
    if (!answer.ok) throw new Error(`${how} ${where}: ${answer.status} ${text}`);
    return text && (JSON.parse(text) as unknown);
  };
  const login = { username: 'anna', password: 'practice' };
  const { token } = (await ask('POST', '/api/v1/auth/jwt', login)) as { token: string };
  return ask(method, path, body, token);
}

/** Plays the stream like a screen of the client, and waits until its picture moves. */
export async function watch(stream: MediaStream | undefined): Promise<void> {
  const video = document.createElement('video');
  video.srcObject = stream ?? null;
  await video.play();
  for (let frames = 0; frames < 5; frames += 1) {
    await new Promise((resolve) => video.requestVideoFrameCallback(resolve));
  }
  onTestFinished(() => void (video.srcObject = null));
}

/** Waits for a reading of the call's statistics in which sound has arrived. */
export function hear(connector: SipConnector): Promise<void> {
  return new Promise((resolve) => {
    const stopListening = connector.on('stats:collected', ({ inbound }) => {
      if (!inbound.audio.inboundRtp?.totalAudioEnergy) return;
      stopListening();
      resolve();
    });
  });
}
