export { ConfirmedCertificates, resolveCertificateDecision } from '../certificates';
