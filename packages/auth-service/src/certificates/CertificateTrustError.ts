export type CertificateTrustFailure =
  /** Neither valid nor to be trusted; the probe says so of a server that it can't reach, too. */
  | 'CERTIFICATE_REJECTED'
  /** Expired, or not valid yet. */
  | 'CERTIFICATE_OUT_OF_DATE'
  /** The profile trusts another one of this server, or a login is kept for it and this one isn't known. */
  | 'CERTIFICATE_CHANGED'
  | 'CERTIFICATE_TRUST_DECLINED'
  /** The probe itself failed, or the address names no host. */
  | 'CERTIFICATE_CHECK_FAILED'
  | 'CERTIFICATE_CHECK_CANCELED';

export class CertificateTrustError extends Error {
  override readonly name = 'CertificateTrustError';

  constructor(
    readonly reason: CertificateTrustFailure,
    options?: ErrorOptions,
  ) {
    super(reason, options);
  }
}

/** The user said no. */
export const hasCertificateTrustDeclinedError = (error: unknown): boolean =>
  error instanceof CertificateTrustError && error.reason === 'CERTIFICATE_TRUST_DECLINED';

/** The certificate has expired, or isn't valid yet. */
export const hasCertificateOutOfDateError = (error: unknown): boolean =>
  error instanceof CertificateTrustError && error.reason === 'CERTIFICATE_OUT_OF_DATE';

/** The server shows another certificate than the one that the profile trusts. */
export const hasCertificateChangedError = (error: unknown): boolean =>
  error instanceof CertificateTrustError && error.reason === 'CERTIFICATE_CHANGED';
