import type { Application, CertificateError } from '@pelora/desktop';
import { CERTIFICATE_CONFIRMATION, type CertificateConfirmation } from '@pelora/shell-bridge';

import type { ShellLog } from '../../utils/shellLog';
import type { TrustedIpc } from '../createTrustedIpc';
import { hasTemporarilyAllowedCertificateError } from './certificateCheck';

/** Certificates that the user trusts, each for one server: its host, with the port when it is not the default one. */
export class ConfirmedCertificates {
  readonly #pairs = new Set<string>();
  readonly #lasting: string | undefined;

  /** `lasting` is trusted for the whole run, whatever is removed. */
  constructor(lasting?: { origin: string; fingerprint256: string }) {
    this.#lasting = lasting && toPair(lasting.origin, lasting.fingerprint256);
  }

  add(origin: string, fingerprint256: string) {
    this.#pairs.add(toPair(origin, fingerprint256));
  }

  remove(origin: string, fingerprint256: string) {
    this.#pairs.delete(toPair(origin, fingerprint256));
  }

  has(origin: string, fingerprint256: string): boolean {
    return this.isLasting(origin, fingerprint256) || this.#pairs.has(toPair(origin, fingerprint256));
  }

  isLasting(origin: string, fingerprint256: string): boolean {
    return toPair(origin, fingerprint256) === this.#lasting;
  }
}

const toPair = (origin: string, fingerprint256: string) => `${origin} ${fingerprint256}`;

/** Decides whether a request may go on although its server's certificate is at fault. */
export function resolveCertificateDecision(confirmed: ConfirmedCertificates, log: Pick<ShellLog, 'warn'>) {
  return ({ url, error, certificate }: CertificateError): boolean => {
    const isAccepted =
      hasTemporarilyAllowedCertificateError(error) && confirmed.has(new URL(url).host, certificate.fingerprint256);
    log.warn(`${isAccepted ? 'temporarily accepted' : 'blocked'} certificate error: ${error}`);
    return isAccepted;
  };
}

interface Parameters {
  ipc: Pick<TrustedIpc, 'handlePageRequest'>;
  application: Pick<Application, 'admitServer'>;
  confirmedCertificates: ConfirmedCertificates;
  log: Pick<ShellLog, 'warn'>;
}

/** Keeps up with what the user confirms in the page, and with what the page forgets. */
export function defineCertificateConfirmations({ ipc, application, confirmedCertificates, log }: Parameters): void {
  ipc.handlePageRequest(CERTIFICATE_CONFIRMATION, async (confirmation) => {
    if (!isCertificateConfirmation(confirmation)) {
      log.warn('blocked invalid certificate confirmation');
      return;
    }
    const { origin, fingerprint256, isConfirmed } = confirmation;
    if (!isConfirmed) {
      confirmedCertificates.remove(origin, fingerprint256);
      return;
    }
    confirmedCertificates.add(origin, fingerprint256);
    await application.admitServer(origin);
  });
}

function isCertificateConfirmation(value: unknown): value is CertificateConfirmation {
  const { origin, fingerprint256, isConfirmed } = (value ?? {}) as Record<string, unknown>;
  return typeof origin === 'string' && typeof fingerprint256 === 'string' && typeof isConfirmed === 'boolean';
}
