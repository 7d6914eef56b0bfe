import { randomBytes } from 'node:crypto';

/** Lines that speak of the client's own streams and addresses. */
const OF_CLIENT = /^a=(candidate|end-of-candidates|ssrc|ssrc-group|msid|ice-options|extmap-allow-mixed)/;

/** Takes everything that an offer wants. A client gets its tracks from it, on which nothing ever comes. */
export function createSilentAnswer(offer: string): string {
  const [ufrag, password] = [randomBytes(4).toString('hex'), randomBytes(16).toString('hex')];
  const fingerprint = (randomBytes(32).toString('hex').toUpperCase().match(/../g) ?? []).join(':');
  return offer
    .split('\r\n')
    .filter((line) => !OF_CLIENT.test(line))
    .map((line) => {
      if (line.startsWith('a=setup:')) return 'a=setup:passive';
      if (line.startsWith('a=ice-ufrag:')) return `a=ice-ufrag:${ufrag}`;
      if (line.startsWith('a=ice-pwd:')) return `a=ice-pwd:${password}`;
      if (line.startsWith('a=fingerprint:')) return `a=fingerprint:sha-256 ${fingerprint}`;
      if (line === 'a=recvonly') return 'a=sendonly\r\na=msid:browser picture';
      return line === 'a=sendonly' ? 'a=recvonly' : line;
    })
    .join('\r\n');
}
