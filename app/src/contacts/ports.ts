import type { KeyboardActionsOrchestrator } from '@pelora/sdk';

import type { NavigationHelpers, NavigationStore } from '../navigation';
import type { Notificator } from '../shared';
import type { AddressBookStore } from './addressBook/AddressBookStore';
import type { GetContactsWithoutUser } from './records/isOwnNumberExcluded';
import type { ContactsStore } from './store/ContactsStore';

/** What the panels of the contacts get from the root. The predicates are observable. */
export interface ContactsPorts {
  contactsStore: ContactsStore;
  addressBookStore: AddressBookStore;
  navigationStore: NavigationStore;
  navigation: NavigationHelpers;
  notificator: Notificator;
  actionsOrchestrator: KeyboardActionsOrchestrator;
  isRegisteredUser: () => boolean;
  hasAllowGroupCall: () => boolean;
  hasBusyOutgoingCall: () => boolean;
  getContactsWithoutUser: GetContactsWithoutUser;
  callToServerByNumberWithConditionalConfirm: (numberToCall: string, nameCallSource?: string) => Promise<void>;
  navigateToGroupCall: (numbers: string[]) => void;
}

export type WithPorts = { ports: ContactsPorts };

/** For the panel of one contact or group, which its route names. */
export type EntityProps = WithPorts & { uuid?: string };
