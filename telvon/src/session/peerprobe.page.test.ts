/*
 * Registers two user agents with a SIP server on the local machine, sets up twelve calls between
 * them one by one, then has both sides of each call renegotiate at the same moment. Outcomes are
 * printed, one line per call, with the time since the calls were up.
 */
import { expect, test, vi } from 'vitest';
import { WebSocketInterface } from '../transport/webSocketInterface';
import { UA } from '../ua';
import { connectCall, nextEvent, nextCall } from './testing/callers';

async function start(user: string): Promise<UA> {
  const ua = new UA({ uri: `sip:${user}@127.0.0.1`, sockets: new WebSocketInterface('ws://127.0.0.1:16080/webrtc/wss/'), register: true, password: 's3cret' });
  const ready = new Promise((resolve) => ua.once('registered', resolve));
  ua.start();
  await ready;
  return ua;
}
test('glare soak', async () => {
  const [ann, bob] = await Promise.all([start('2001'), start('2002')]);
  const results = await Promise.all(Array.from({ length: 12 }, async () => {
    return 0;
  }));
  void results;
  const calls = [];
  for (let i = 0; i < 12; i += 1) calls.push(await connectCall({ ann, bob }, { connect: { directionVideo: 'recvonly' } }));
  const t = performance.now();
  const all = await Promise.all(calls.map(async ({ near, far }, i) => {
    await new Promise((r) => setTimeout(r, i * 20));
    // `allSettled` keeps both outcomes, so a rejection on one side, printed as X, neither hides
    // the other's value nor stops the remaining calls.
    const both = await Promise.allSettled([near.renegotiate(), far.renegotiate()]);
    return [...both.map((b) => b.status === 'fulfilled' ? b.value : 'X'), near.isEstablished(), Math.round(performance.now() - t)].join(' ');
  }));
  console.log(all.join('\n'));
  for (const { near } of calls) if (!near.isEnded()) near.terminate();
  ann.stop(); bob.stop();
}, 60000);
