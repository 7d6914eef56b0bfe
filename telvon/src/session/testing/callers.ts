import { UA } from '../../ua';
import type { UserAgentOptions } from '../../userAgentServices';
import type { AnswerOptions, ConnectOptions, SessionEvents } from '../callOptions';
import type { RTCSession } from '../rtcSession';
import { Wire } from './wire';

/** Ann calls Bob over a wire of their own. */
export function createCallers(options: Partial<UserAgentOptions> = {}) {
  const wire = new Wire();
  const [ann, bob] = wire.ends.map((socket, at) => {
    const ua = new UA({ uri: `sip:${at ? 'bob' : 'ann'}@server.test`, sockets: socket, ...options });
    ua.start();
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

/** A call that both sides have taken. */
export async function connectCall(
  { ann, bob }: { ann: UA; bob: UA },
  { connect, answer }: { connect?: ConnectOptions; answer?: AnswerOptions } = {},
) {
  const incoming = nextCall(bob);
  const near = ann.call(bob.configuration.uri.toString(), connect);
  const far = await incoming;
  const confirmed = [nextEvent(near, 'confirmed'), nextEvent(far, 'confirmed')];
  far.answer(answer);
  await Promise.all(confirmed);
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
