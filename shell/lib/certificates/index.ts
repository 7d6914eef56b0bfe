export {
  ConfirmedCertificates,
  defineCertificateConfirmations,
  resolveCertificateDecision,
} from './confirmedCertificates';
export { defineServerSslCertificateCheckHandler } from './defineServerSslCertificateCheckHandler';
