import type { CertificateCheckAnswer } from '@pelora/shell-bridge';

/** The issuer is unknown, or the name is another: what a user may decide to trust all the same. */
const TEMPORARILY_ALLOWED_CERTIFICATE_ERRORS = new Set([
  'net::ERR_CERT_AUTHORITY_INVALID',
  'net::ERR_CERT_COMMON_NAME_INVALID',
]);

/** Expired, or not valid yet. */
const OUT_OF_DATE = 'net::ERR_CERT_DATE_INVALID';

export type Verdict = 'NO_ERROR' | 'REQUIRES_CONFIRMATION' | 'OUT_OF_DATE' | 'NOT_TRUSTED';

/** `error` as the network stack names it. */
export function hasTemporarilyAllowedCertificateError(error: string): boolean {
  return TEMPORARILY_ALLOWED_CERTIFICATE_ERRORS.has(error);
}

export function getVerdictByRequestError(error: string): Verdict {
  if (error === OUT_OF_DATE) return 'OUT_OF_DATE';
  return hasTemporarilyAllowedCertificateError(error) ? 'REQUIRES_CONFIRMATION' : 'NOT_TRUSTED';
}

/** The page's answer. Nobody can confirm a certificate that was never seen. */
export function normalizeCertificateVerification({
  verdict,
  fingerprint256,
}: {
  verdict: Verdict;
  fingerprint256?: string;
}): CertificateCheckAnswer {
  if (verdict === 'NO_ERROR') return { status: 'VALID' };
  if (verdict === 'REQUIRES_CONFIRMATION' && fingerprint256) return { status: verdict, fingerprint256 };
  return { status: verdict === 'OUT_OF_DATE' ? verdict : 'REJECTED' };
}
