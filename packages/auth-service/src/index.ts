export type * from './contracts';

export {
  CertificateTrustError,
  hasCertificateChangedError,
  hasCertificateOutOfDateError,
  hasCertificateTrustDeclinedError,
  type CertificateTrustFailure,
} from './certificates/CertificateTrustError';
export {
  createCertificateTrustManager,
  type CertificateTrustManagerOptions,
} from './certificates/createCertificateTrustManager';
export { computeAuthorizationKey } from './profiles/computeAuthorizationKey';
export { ProfilesRegistry } from './profiles/ProfilesRegistry';
export { createAuthorizationService, type AuthorizationServiceOptions } from './service/createAuthorizationService';
export { isSameServerOrigin } from './tokens/origins';
export { TokenCollection } from './tokens/TokenCollection';
