import type { AbortableRequest } from '@pelora/async';
import type { KeyboardActionsOptions } from '@pelora/clients-ui';
import type { EmailInvitationTemplate } from '@pelora/shell-bridge';
import type { ConferenceRecord } from '@pelora/vcs-api';

/** The server tells a PIN as text or as a number. Null and the empty text are none. */
export type Pin = string | number | null | undefined;

export type ConferenceLink = { serverUrl: string; conference: string; pin?: Pin; isOpenConference?: boolean };

/** Without `withPin`, the link has the PIN when the user moderates the room. */
export type CopyConnectionLinkParameters = { room: string; withPin?: boolean; serverUrl?: string };

export type SendInvitationParameters = {
  userName: string;
  conference: string;
  emailInvitationTemplate?: EmailInvitationTemplate;
  serverUrl?: string;
};

/** A server's operations, as far as invitations need them. */
export type InvitationServer = {
  getServerUrl(): string;
  requestConference(call: { conference: string; serverUrl: string }): AbortableRequest<ConferenceRecord>;
};

/** Tells that the server didn't say what an invitation needs. The next try takes it back. */
export type LoadError = { show(): void; hide(): void };

export type FastCallApi = {
  requestFastCall(call: { data: { conference: string; number: string; type: string } }): Promise<unknown>;
};

/** How a dialog gets Escape and Enter. */
export type DialogKeys = Pick<KeyboardActionsOptions, 'actionsOrchestrator'> & { actionsPriority: number };

/** When a moderator who is alone in a conference is offered to bring others in. All observable. */
export type InviteOrAddParticipantsPort = {
  hasSynced(): boolean;
  hasAvailableToShowInviteOrAddParticipants(): boolean;
  hasOnline(): boolean;
};

export type AddParticipantsModalProps = {
  conference: string;
  /** Otherwise they are only put on its list. */
  isCallParticipantsToConference: boolean;
  /** Who is in the conference already. */
  getParticipants: () => readonly { number: string }[];
  hasSynced: () => boolean;
  onClose: () => void;
};
