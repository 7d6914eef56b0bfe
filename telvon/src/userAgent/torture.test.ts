import { readFileSync } from 'node:fs';

import { expect, test } from 'vitest';

import { FakeSocket } from '../testing/fakeSocket';
import { UserAgent } from './userAgent';

// The test messages of RFC 4475 and the final answer that each gets; 0 stands for silence. A message that the parser
// refuses gets none, since nobody could say to whom it should go.
const answers = {
  // Well formed, however odd
  wsinv: 481,
  intmeth: 405,
  esc01: 486,
  escnull: 405,
  esc02: 405,
  lwsdisp: 200,
  longreq: 486,
  dblreq: 405,
  semiuri: 200,
  transports: 200,
  unreason: 0,
  noreason: 0,
  bext01: 420,
  invut: 486,
  regaut01: 405,
  zeromf: 200,
  cparam01: 405,
  cparam02: 405,
  regescrt: 405,
  sdp01: 486,
  inv2543: 486,
  // Well formed, but not for a SIP user agent
  mpart01: 0,
  unkscm: 0,
  novelsc: 0,
  unksm2: 416,
  bcast: 0,
  // Wrong in something that a user agent doesn't need
  escruri: 486,
  baddate: 486,
  badbranch: 200,
  multi01: 486,
  // Malformed
  badinv01: 0,
  clerr: 400,
  ncl: 0,
  scalar02: 0,
  scalarlg: 0,
  quotbal: 0,
  ltgtruri: 0,
  lwsruri: 0,
  lwsstart: 0,
  trws: 0,
  regbadct: 0,
  badaspec: 0,
  baddn: 0,
  badvers: 0,
  mismatch01: 400,
  mismatch02: 400,
  bigcode: 0,
  insuf: 0,
  mcl01: 0,
};

test.each(Object.entries(answers))('%s is answered with %i', (name, answer) => {
  const socket = new FakeSocket();
  const ua = new UserAgent({ uri: 'sip:me@server.test', sockets: socket }, () => ({
    id: null,
    isEnded: () => false,
    connect: () => {},
    handleUserAgentStop: () => {},
    receiveRequest: () => {},
    init_incoming: (request) => request.reply(486),
  }));
  ua.start();
  socket.open();
  const bytes = readFileSync(new URL(`torture/${name}.dat`, import.meta.url));
  socket.ondata(new Uint8Array(bytes).buffer);

  const codes = socket.sent
    .map((text) => Number(text.slice('SIP/2.0 '.length).slice(0, 3)))
    .filter((code) => code > 100);
  expect(codes).toEqual(answer ? [answer] : []);
});
