import type { DetailedPeerCertificate, SecureContext, TLSSocket } from 'node:tls';

import { createCancelError, type AbortableRequest } from '@pelora/async';
import { deferred } from '@pelora/utils';

import { Emitter } from '../emitter';
import type { ProbeSession, VerifiedCertificate } from '../platform/session';

const OK = 'net::OK';
const UNTRUSTED = 'net::ERR_CERT_AUTHORITY_INVALID';
export const EXPIRED = 'net::ERR_CERT_DATE_INVALID';

/** The browser's names for what Node.js says of a certificate. */
const ERRORS: Record<string, string> = {
  DEPTH_ZERO_SELF_SIGNED_CERT: UNTRUSTED,
  SELF_SIGNED_CERT_IN_CHAIN: UNTRUSTED,
  UNABLE_TO_GET_ISSUER_CERT: UNTRUSTED,
  UNABLE_TO_GET_ISSUER_CERT_LOCALLY: UNTRUSTED,
  UNABLE_TO_VERIFY_LEAF_SIGNATURE: UNTRUSTED,
  CERT_UNTRUSTED: UNTRUSTED,
  ERR_TLS_CERT_ALTNAME_INVALID: 'net::ERR_CERT_COMMON_NAME_INVALID',
  CERT_HAS_EXPIRED: EXPIRED,
  CERT_NOT_YET_VALID: EXPIRED,
  CERT_REVOKED: 'net::ERR_CERT_REVOKED',
  ENOTFOUND: 'net::ERR_NAME_NOT_RESOLVED',
  EAI_AGAIN: 'net::ERR_NAME_NOT_RESOLVED',
  ECONNREFUSED: 'net::ERR_CONNECTION_REFUSED',
  ECONNRESET: 'net::ERR_CONNECTION_RESET',
  ETIMEDOUT: 'net::ERR_CONNECTION_TIMED_OUT',
  ENETUNREACH: 'net::ERR_ADDRESS_UNREACHABLE',
  EHOSTUNREACH: 'net::ERR_ADDRESS_UNREACHABLE',
};

/** Loaded only when a certificate is looked at: they would keep the first window waiting. */
const https = () => process.getBuiltinModule('node:https');
const tls = () => process.getBuiltinModule('node:tls');

/**
 * Time for each of a server's addresses but the last, in ms. Node.js gives up after 250, which is too soon for who is far
 * away; much more would keep those waiting whose first address leads nowhere.
 */
const ADDRESS_PATIENCE = { autoSelectFamilyAttemptTimeout: 1000 };

let publicAuthorities: SecureContext | undefined;

/**
 * The authorities that every browser knows. Node.js may have been given others, a company's own say, which the browser
 * refuses. Made once, since that takes some 50 ms.
 */
function trustPublicAuthorities() {
  publicAuthorities ??= tls().createSecureContext({ ca: [...tls().rootCertificates] });
  return { secureContext: publicAuthorities };
}

function codeOf(error: unknown): string {
  return typeof error === 'object' && error !== null && 'code' in error ? String(error.code) : '';
}

/** Of several faults the browser and Node.js name one, and not this one first. */
export function isOutOfDate(validFrom: string, validTo: string): boolean {
  const now = Date.now();
  return now < Date.parse(validFrom) || now > Date.parse(validTo);
}

/** What the browser would say of the certificate that this connection was given. */
function judge(socket: TLSSocket, certificate: DetailedPeerCertificate): string {
  if (isOutOfDate(certificate.valid_from, certificate.valid_to)) return EXPIRED;
  if (socket.authorized) return OK;
  // The error's code, as text.
  const reason = socket.authorizationError as unknown;
  return ERRORS[typeof reason === 'string' ? reason : codeOf(reason)] ?? 'net::ERR_CERT_INVALID';
}

/** Shakes hands with the server of `url` and says which certificate it shows. Undefined when it can't be reached. */
export function readCertificate(
  url: string,
  timeout = 10_000,
): Promise<{ fingerprint256: string; verdict: string } | undefined> {
  const { hostname, port } = new URL(url);
  const host = hostname.replace(/^\[|\]$/g, '');
  return new Promise((resolve) => {
    const servername = /^[\d.]+$|:/.test(host) ? undefined : host;
    const socket = tls().connect({
      host,
      port: Number(port || 443),
      servername,
      rejectUnauthorized: false,
      ...ADDRESS_PATIENCE,
      timeout,
    });
    const finish = (result?: { fingerprint256: string; verdict: string }) => {
      socket.destroy();
      resolve(result);
    };
    socket.once('secureConnect', () => {
      const certificate = socket.getPeerCertificate(true);
      finish({ fingerprint256: certificate.fingerprint256, verdict: judge(socket, certificate) });
    });
    socket.once('error', () => finish());
    socket.once('timeout', () => finish());
  });
}

/** Asks a server once, without anything that the page's own session knows or trusts. */
export class NodeProbeSession implements ProbeSession {
  readonly #events = new Emitter<{ certificate: [VerifiedCertificate] }>();

  onCertificate(listener: (certificate: VerifiedCertificate) => void): () => void {
    return this.#events.on('certificate', listener);
  }

  request(url: string): AbortableRequest<{ status: number }> {
    const { promise, resolve, reject } = deferred<{ status: number }>();
    const { hostname } = new URL(url);
    // Every certificate is looked at, so a bad one must not end the handshake; it ends the request below.
    const request = https().request(url, {
      method: 'GET',
      agent: false,
      rejectUnauthorized: false,
      ...trustPublicAuthorities(),
      ...ADDRESS_PATIENCE,
    });
    request.once('socket', (socket) => {
      if (!(socket instanceof tls().TLSSocket)) return;
      socket.once('secureConnect', () => {
        const certificate = socket.getPeerCertificate(true);
        const verificationResult = judge(socket, certificate);
        this.#events.emit('certificate', { hostname, fingerprint256: certificate.fingerprint256, verificationResult });
        if (verificationResult === OK) return;
        reject(new Error(verificationResult));
        request.destroy();
      });
    });
    request.once('response', (response) => {
      resolve({ status: response.statusCode ?? 0 });
      request.destroy();
    });
    request.on('error', (error) => reject(new Error(ERRORS[codeOf(error)] ?? 'net::ERR_FAILED', { cause: error })));
    request.end();
    return {
      promise,
      abort() {
        reject(createCancelError('ProbeSession', promise));
        request.destroy();
      },
    };
  }
}
