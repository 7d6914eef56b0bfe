/*
 * Covers confirmed certificates from two sides: the decision on a connection that failed, and the
 * messages by which the page adds or removes a pair. An origin and a fingerprint count only
 * together.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { expect, test } from 'vitest';

import { createTrustedIpc } from '../createTrustedIpc';
import {
  ConfirmedCertificates,
  defineCertificateConfirmations,
  resolveCertificateDecision,
} from './confirmedCertificates';

const UNKNOWN_ISSUER = 'net::ERR_CERT_AUTHORITY_INVALID';

// The other rows vary the first. The scheme of a socket makes no difference, but an address
// without a port means 443 and so misses 8443. Being confirmed doesn't help an expired
// certificate.
test.each([
  ['the confirmed certificate', 'https://conf.example:8443/api', UNKNOWN_ISSUER, 'AA', true],
  ['a socket to the same server', 'wss://conf.example:8443/webrtc/wss/', UNKNOWN_ISSUER, 'AA', true],
  ['another certificate', 'https://conf.example:8443/api', UNKNOWN_ISSUER, 'BB', false],
  ['another port', 'https://conf.example/api', UNKNOWN_ISSUER, 'AA', false],
  ['an expired certificate', 'https://conf.example:8443/api', 'net::ERR_CERT_DATE_INVALID', 'AA', false],
])('%s', (_name, url, error, fingerprint256, isAccepted) => {
  const confirmed = new ConfirmedCertificates();
  confirmed.add('conf.example:8443', 'AA');
  const decide = resolveCertificateDecision(confirmed, { warn: () => undefined });
  expect(decide({ url, error, certificate: { fingerprint256 } })).toBe(isAccepted);
});

test('the page confirms and forgets, a frame in it does neither, and the practice server stays trusted', async () => {
  const platform = new FakePlatform();
  const { application, messages } = platform;
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const log = { warn: () => {} };
  const own = { origin: '127.0.0.1:8443', fingerprint256: 'BB' };
  const confirmedCertificates = new ConfirmedCertificates(own);
  const ipc = createTrustedIpc(messages, window, log);
  defineCertificateConfirmations({ ipc, application, confirmedCertificates, log });
  // Returns what the store holds afterwards, so that refused and accepted messages can be compared
  // alike.
  const confirm = async (isMainFrame: boolean, pair: typeof own, isConfirmed?: boolean) => {
    const sender = { page: window.page, isMainFrame };
    // A refusal may reject, which is of no interest here.
    await messages.request(sender, 'certificate-confirmation', { ...pair, isConfirmed }).catch(() => {});
    return confirmedCertificates.has(pair.origin, pair.fingerprint256);
  };
  const pair = { origin: 'conf.example', fingerprint256: 'AA' };
  // The order matters, as the steps share one store. The frame adds nothing, nor does a message
  // without `isConfirmed`; the page then adds the pair, the frame fails to remove it, and the page
  // succeeds. The pair given at the start outlasts its removal.
  expect([
    await confirm(false, pair, true),
    await confirm(true, pair),
    await confirm(true, pair, true),
    await confirm(false, pair, false),
    await confirm(true, pair, false),
    await confirm(true, own, false),
  ]).toEqual([false, false, true, true, false, true]);
  // One call for six messages: just the confirmation that took effect admits a server.
  expect(platform.callsOf('application.admitServer')).toEqual([['conf.example']]);
});
