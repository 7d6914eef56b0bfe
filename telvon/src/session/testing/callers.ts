import { onTestFinished } from 'vitest';

import { UA } from '../../ua';
import type { UserAgentOptions } from '../../userAgentServices';
import type { AnswerOptions, ConnectOptions, SessionEvents } from '../callOptions';
import type { RTCSession } from '../rtcSession';
import { Wire } from './wire';

/** Ann calls Bob over a wire of their own, until the test is over. */
export function createCallers(options: Partial<UserAgentOptions> = {}) {
  const wire = new Wire();
  const [ann, bob] = wire.ends.map((socket, at) => {
    const ua = new UA({ uri: `sip:${at ? 'bob' : 'ann'}@server.test`, sockets: socket, ...options });
    // A browser whose network changes meanwhile never says that it has them all, and the clock may stand still.
    ua.on('newRTCSession', ({ session }) => session.on('icecandidate', ({ ready }) => ready()));
    ua.start();
    onTestFinished(() => ua.stop());
    return ua;
  }) as [UA, UA];
  return { wire, ann, bob };
}

export function nextEvent<Name extends keyof SessionEvents>(session: RTCSession, name: Name) {
  return new Promise<SessionEvents[Name][0]>((resolve) => {
    session.once(name, (event: SessionEvents[Name][0]) => resolve(event));
  });
}

export function nextCall(ua: UA): Promise<RTCSession> {
  return new Promise((resolve) => ua.once('newRTCSession', ({ session }) => resolve(session)));
}

/** Fails with the call, so that nobody waits for one that won't come about. */
function untilConfirmed(session: RTCSession): Promise<void> {
  return new Promise((resolve, reject) => {
    session.once('confirmed', () => resolve());
    session.once('failed', ({ originator, cause }) => reject(new Error(`The call failed by ${originator}: ${cause}`)));
  });
}

/** A call that both sides have taken. */
export async function connectCall(
  { ann, bob }: { ann: UA; bob: UA },
  { connect, answer }: { connect?: ConnectOptions; answer?: AnswerOptions } = {},
) {
  const incoming = nextCall(bob);
  const near = ann.call(bob.configuration.uri.toString(), connect);
  const placed = untilConfirmed(near);
  const far = await Promise.race([incoming, placed.then(() => incoming)]);
  const taken = untilConfirmed(far);
  far.answer(answer);
  await Promise.all([placed, taken]);
  return { near, far };
}

/** Lets messages that are under way arrive; works with a clock that stands still. */
export function nextTurn(): Promise<unknown> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.addEventListener('message', resolve, { once: true });
    port1.start();
    port2.postMessage(null);
  });
}
