import type { SipMessage } from './sipMessage';

/** Milliseconds. */
const DELAY = 500;

type Fault = { action: string; kind: string };

/**
 * The road to a client, as bad as its login says: "ann.lose-ACK" never gets the first ACK, "ann.double-INVITE-200" gets
 * the first 200 to an INVITE twice, and to "ann.delay-INFO" the first INFO comes late, behind what was sent after it. With
 * "all" for the kind every message is hit. Several faults stand in a row.
 */
export function createRoad(login: string, send: (message: SipMessage) => void): (message: SipMessage) => void {
  const faults = Array.from(
    login.matchAll(/\.(lose|double|delay)-([A-Za-z]+(?:-\d{3})?)/g),
    ([, action, kind]): Fault => {
      return { action: action!, kind: kind! };
    },
  );
  return (message) => {
    const fault = faults.find(({ kind }) => kind === 'all' || kind === message.kind);
    if (fault && fault.kind !== 'all') faults.splice(faults.indexOf(fault), 1);
    if (fault?.action === 'delay') setTimeout(() => send(message), DELAY);
    else for (let times = TIMES[fault?.action ?? ''] ?? 1; times > 0; times -= 1) send(message);
  };
}

const TIMES: Readonly<Record<string, number>> = { lose: 0, double: 2 };
