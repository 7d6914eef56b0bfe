/*
 * Drives a certificate check from the page's message to its answer, over a fake platform and a
 * fake session. `createClient` wires up the handler and collects its log, and `serve` decides how
 * the server behaves. Time is faked as well, so that a timeout can be reached at once and a timer
 * left behind can be noticed.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createTrustedIpc } from '../createTrustedIpc';
import { ConfirmedCertificates } from './confirmedCertificates';
import { defineServerSslCertificateCheckHandler } from './defineServerSslCertificateCheckHandler';

const UNKNOWN_ISSUER = 'net::ERR_CERT_AUTHORITY_INVALID';
/**
 * For a server that doesn't answer: the promise stays pending.
 */
const never = () => new Promise<never>(() => {});
const valued = (value: unknown) => ({ isCanceled: false, value });

function createClient() {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const session = platform.createProbeSession();
  const lines: string[] = [];
  const write = (line: string) => void lines.push(line);
  // The levels share one list, so a test sees the order of the lines but not their level.
  const log = { info: write, warn: write, error: write };
  const dispose = defineServerSslCertificateCheckHandler({
    session,
    confirmedCertificates: new ConfirmedCertificates({ origin: 'own.example:8443', fingerprint256: 'OWN' }),
    ipc: createTrustedIpc(platform.messages, window, log),
    log,
  });
  const sender = { page: window.page, isMainFrame: true };
  return {
    session,
    lines,
    dispose,
    // The address doubles as the id. Checks of the same address at the same time need ids of their
    // own.
    check: (requestUrl: string, requestId = requestUrl, options?: { timeoutMs: number }) =>
      platform.messages.request(sender, 'request-server-ssl-certificate-check', { requestUrl, requestId }, options),
    // A one-way message without a reply. Its effect shows in the promise of the check.
    cancel: (requestId: string) =>
      platform.messages.receive(sender, 'cancel-request-server-ssl-certificate-check', { requestId }),
    /** The server shows a certificate, and the network stack its opinion of it. */
    serve: (verificationResult: string, fingerprint256?: string) => {
      session.onRequest = (url) => {
        const { hostname } = new URL(url);
        // Reported before the request ends, so that the fingerprint is known by the time of the
        // verdict. Without one, an unknown issuer ends as `REJECTED`, as there is nothing to
        // confirm.
        if (fingerprint256) session.verify({ hostname, fingerprint256, verificationResult });
        if (verificationResult !== 'net::OK') throw new Error(verificationResult);
        // Not a success on purpose: the status has no say in whether the certificate is valid.
        return { status: 404 };
      };
    },
  };
}

let client: ReturnType<typeof createClient>;
beforeEach(() => {
  // Comes before the client, so that the timeouts of its probes are set on the fake clock.
  vi.useFakeTimers();
  client = createClient();
});
afterEach(() => {
  // Counted while the fake clock is still in place. A probe that ended without stopping its
  // timeout would fail here.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test.each([
  ['trusted', 'net::OK', 'AA', { status: 'VALID' }],
  ['self-signed', UNKNOWN_ISSUER, 'AA', { status: 'REQUIRES_CONFIRMATION', fingerprint256: 'AA' }],
  [
    'for another name',
    'net::ERR_CERT_COMMON_NAME_INVALID',
    'AA',
    { status: 'REQUIRES_CONFIRMATION', fingerprint256: 'AA' },
  ],
  ['never shown', UNKNOWN_ISSUER, undefined, { status: 'REJECTED' }],
  ['expired', 'net::ERR_CERT_DATE_INVALID', 'AA', { status: 'OUT_OF_DATE' }],
])('a certificate that is %s', async (_name, error, fingerprint256, answer) => {
  client.serve(error, fingerprint256);
  expect(await client.check('https://conf.example:8443/')).toEqual(valued(answer));
});

// The first address is refused before a request is made, the second can't be parsed. As both give
// the same answer, the log line tells them apart.
test.each([
  ['http://conf.example/', 'ssl certificate probe skipped for conf.example: http: has no certificate'],
  ['conf.example', 'ssl certificate check failed: TypeError: Invalid URL'],
])('%s has none', async (url, line) => {
  expect(await client.check(url)).toEqual(valued({ status: 'REJECTED' }));
  expect(client.lines).toContain(line);
});

test('a server that does not answer is refused in time', async () => {
  client.session.onRequest = never;
  const answer = client.check('https://conf.example/', 'r', { timeoutMs: 500 });
  // Exactly the timeout given above. The clock has to move before the answer is awaited, or the
  // test would wait for good.
  vi.advanceTimersByTime(500);
  expect(await answer).toEqual(valued({ status: 'REJECTED' }));
});

test('one check is given up alone, the rest with the window', async () => {
  client.session.onRequest = never;
  const first = client.check('https://a/', '1');
  // The second check shares its address with the first, which shows that a cancel goes by id and
  // not by server.
  const others = [client.check('https://a/', '2'), client.check('https://b/', '3')];
  client.cancel('1');
  expect(await first).toEqual({ isCanceled: true });
  // A single line proves that the other two are still going on.
  expect(client.lines).toEqual(['ssl certificate probe was canceled for a']);
  client.dispose();
  expect(await Promise.all(others)).toEqual([{ isCanceled: true }, { isCanceled: true }]);
});

// Port and fingerprint must both match: another fingerprint on 8443 leads to a question, and so
// does the right one on 9443.
test.each([
  ['own.example:8443', 'OWN', 'VALID'],
  ['own.example:8443', 'OTHER', 'REQUIRES_CONFIRMATION'],
  ['own.example:9443', 'OWN', 'REQUIRES_CONFIRMATION'],
])('only the pair that the client was started with needs no question: %s %s', async (host, fingerprint256, status) => {
  client.serve(UNKNOWN_ISSUER, fingerprint256);
  expect(await client.check(`https://${host}/`)).toMatchObject(valued({ status }));
});
