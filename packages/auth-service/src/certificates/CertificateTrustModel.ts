import { createSyncedDataModel } from '@pelora/framework';
import { types, type Instance } from 'mobx-state-tree';

import type { Certificate, RegularCertificate } from '../contracts';
import { isSameHostName } from './serverHost';

const CertificateTrustManagerData = types
  .model('CertificateTrustManagerData', {
    /** Confirmed in a form whose profile isn't saved yet. */
    draftCertificate: types.maybe(types.frozen<Certificate>()),
    /** By profile id, as are those below. */
    regularCertificates: types.map(types.frozen<RegularCertificate>()),
    /** Confirmed for one use. They spare no question, but the shell must let that use through. */
    sessionCertificates: types.map(types.frozen<RegularCertificate>()),
  })
  .views((self) => ({
    /** All that the shell is to accept. */
    get heldCertificates(): Certificate[] {
      const draft = self.draftCertificate ? [self.draftCertificate] : [];
      return [...draft, ...self.regularCertificates.values(), ...self.sessionCertificates.values()];
    },
    getProfileIds: (): string[] => [
      ...new Set([...self.regularCertificates.keys(), ...self.sessionCertificates.keys()]),
    ],
    hasRegularCertificate({ profileId, origin, fingerprint256 }: RegularCertificate): boolean {
      const trusted = self.regularCertificates.get(profileId);
      return trusted?.origin === origin && trusted.fingerprint256 === fingerprint256;
    },
  }))
  .views((self) => ({
    /** For that host, at whatever port: the browser lets a confirmed certificate through at all of them. */
    hasConfirmed: ({ origin, fingerprint256 }: Certificate): boolean =>
      self.heldCertificates.some(
        (held) => held.fingerprint256 === fingerprint256 && isSameHostName(held.origin, origin),
      ),
    hasConfirmedAny: ({ origin }: Pick<Certificate, 'origin'>): boolean =>
      self.heldCertificates.some((held) => held.origin === origin),
  }))
  .actions((self) => ({
    setDraftCertificate(certificate: Certificate) {
      self.draftCertificate = certificate;
    },
    clearDraftCertificate() {
      self.draftCertificate = undefined;
    },
    setRegularCertificate(record: RegularCertificate) {
      self.regularCertificates.set(record.profileId, record);
    },
    setSessionCertificate(record: RegularCertificate) {
      self.sessionCertificates.set(record.profileId, record);
    },
    removeCertificates(profileIds: readonly string[]) {
      for (const profileId of profileIds) {
        self.regularCertificates.delete(profileId);
        self.sessionCertificates.delete(profileId);
      }
    },
    fill(records: readonly RegularCertificate[]) {
      self.regularCertificates.replace(records.map((record) => [record.profileId, record]));
    },
  }));

export const CertificateTrustModel = createSyncedDataModel(CertificateTrustManagerData);
export type CertificateTrust = Instance<typeof CertificateTrustModel>;
