import { FakePlatform } from '@pelora/desktop/fake';
import { expect, test } from 'vitest';

import { createTrustedIpc } from '../createTrustedIpc';
import {
  ConfirmedCertificates,
  defineCertificateConfirmations,
  resolveCertificateDecision,
} from './confirmedCertificates';

const UNKNOWN_ISSUER = 'net::ERR_CERT_AUTHORITY_INVALID';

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

test('the page confirms and forgets, a frame in it does neither', () => {
  const platform = new FakePlatform();
  const { messages } = platform;
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const log = { warn: () => {} };
  const confirmedCertificates = new ConfirmedCertificates();
  defineCertificateConfirmations({ ipc: createTrustedIpc(messages, window, log), confirmedCertificates, log });
  const confirm = (isMainFrame: boolean, confirmation: unknown) => {
    messages.receive({ page: window.page, isMainFrame }, 'certificate-confirmation', confirmation);
    return confirmedCertificates.has('conf.example', 'AA');
  };
  const pair = { origin: 'conf.example', fingerprint256: 'AA' };
  expect([
    confirm(false, { ...pair, isConfirmed: true }),
    confirm(true, pair),
    confirm(true, { ...pair, isConfirmed: true }),
    confirm(false, { ...pair, isConfirmed: false }),
    confirm(true, { ...pair, isConfirmed: false }),
  ]).toEqual([false, false, true, true, false]);
});
