/*
 * Describes one contact as a mobx-state-tree node, along with a smaller record for conference
 * members. Plain setters change the fields, and the views work out the PIN, the bare number and
 * the status flags from them at each change. Whether a contact is a favourite isn't stored on it:
 * the node asks the root of its tree, so the answer follows the group's membership.
 */
import { resolveSetter } from '@pelora/framework';
import { getRoot, types, type Instance } from 'mobx-state-tree';

import { cutPin } from './numbers';
import { CONTACT_PROTOCOLS, CONTACT_RESOLUTIONS, CONTACT_STATUSES } from './values';

type Holder = { favoriteGroup?: { hasContact(contact: { uuid: string }): boolean } };

/**
 * A record that names no status reads as 'offline', also when it is put over a contact that had
 * another.
 */
const StatusField = types.optional(types.enumeration(CONTACT_STATUSES), 'offline');

/** One of the user's own contacts. Only uuid, name, number and e-mail are ever saved. */
export const ContactModel = types
  .model('Contact', {
    uuid: types.identifier,
    name: types.string,
    /** What is dialled; a PIN may follow after "#". */
    number: types.string,
    email: types.maybe(types.string),
    status: StatusField,
    fps: types.maybe(types.number),
    protocol: types.maybe(types.enumeration(CONTACT_PROTOCOLS)),
    resolution: types.maybe(types.enumeration(CONTACT_RESOLUTIONS)),
  })
  .views((self) => ({
    get key() {
      return self.uuid;
    },
    get numberWithoutPin() {
      return cutPin(self.number);
    },
    // "1234#77#8" gives "77", the part between the first two "#". "1234" gives undefined, but
    // "1234#" gives "", which still counts as a PIN.
    get pin(): string | undefined {
      return self.number.split('#')[1];
    },
    // The root itself must offer favoriteGroup. Under any other root, or with no such group, the
    // answer is false.
    get isFavorite(): boolean {
      return getRoot<Holder>(self).favoriteGroup?.hasContact(self) ?? false;
    },
    get isRegisteredStatus() {
      return self.status === 'registered';
    },
    get isDndStatus() {
      return self.status === 'dnd';
    },
    get isInCallStatus() {
      return self.status === 'inCall';
    },
    get isOfflineStatus() {
      return self.status === 'offline';
    },
  }))
  .actions((self) => ({
    setName: resolveSetter(self)('name'),
    setNumber: resolveSetter(self)('number'),
    setEmail: resolveSetter(self)('email'),
    setFps: resolveSetter(self)('fps'),
    setProtocol: resolveSetter(self)('protocol'),
    setResolution: resolveSetter(self)('resolution'),
    setStatus: resolveSetter(self)('status'),
  }))
  .actions((self) => ({
    // These need a block of their own, as setStatus is on `self` only after the block above.
    setStatusRegistered: () => self.setStatus('registered'),
    setStatusOffline: () => self.setStatus('offline'),
    setStatusInCall: () => self.setStatus('inCall'),
    setStatusDnd: () => self.setStatus('dnd'),
  }));

export interface Contact extends Instance<typeof ContactModel> {}

/** A moderator of a conference, or somebody who could be one. */
export const MemberWithStatus = types
  .model('MemberWithStatus', { number: types.identifier, name: types.string, status: StatusField })
  .actions((self) => ({ setStatus: resolveSetter(self)('status') }));
