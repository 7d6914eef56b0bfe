import type { AbortableRequest } from '@pelora/async';
import type { KeyboardActionsOptions } from '@pelora/clients-ui';
import type { Page } from '@pelora/framework';

import type { ContactStatus } from '../contacts';

type ConferenceFormModalProps = {
  onClose: () => void;
  /** Out of sight with all that is typed, until it is shown again. */
  isHidden?: boolean;
  /** Whether closing would lose something. The last report, when the form leaves, is a no. */
  onChangeUnsaved?: (isUnsaved: boolean) => void;
};

export type CreateConferenceFormModalProps = ConferenceFormModalProps & {
  /** Is given the number of the new conference, once the form has closed. */
  onCreated?: (conference: string) => void;
};

export type EditConferenceFormModalProps = ConferenceFormModalProps & { getConferenceNumber: () => string };

export type ActionsOrchestrator = KeyboardActionsOptions['actionsOrchestrator'];

export type Member = { readonly number: string; readonly name: string; readonly status?: ContactStatus };

/** A contact, or an entry of the address book. */
export type DirectoryEntry = Member & { readonly uuid: string };

export type MemberPageRequest = AbortableRequest<Page<Member>>;

/** The two lists that participants are picked from. All observable. */
export type MemberPickerCoreApi = {
  getContacts(): readonly DirectoryEntry[];
  getAddressBook(): readonly DirectoryEntry[];
  hasSyncedContacts(): boolean;
  hasSyncedAddressBook(): boolean;
};

export type PresenceReport = { number: string; status: ContactStatus };

export type PresenceSource = {
  /** Returns the end of the subscription. */
  onChangeStatuses: (numbers: string[], callback: (reports: PresenceReport[]) => void) => () => void;
};

export type VisibilityChange = { visible: readonly string[]; hidden: readonly string[] };
