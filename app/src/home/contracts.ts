import type { ServerApiBinding } from '@pelora/sdk';
import type { ConferenceListEntry, ServerApi } from '@pelora/vcs-api';
import type { ComponentType, PropsWithChildren } from 'react';

import type { CallHistoryStore } from '../call-history';
import type { CallEntryPoints, KindOfCall } from '../calls';
import type { ConnectionState } from '../connection';
import type { CertificateFault, ConnectionSettings } from '../connection-profiles';
import type { GroupCallDateTimePickersProps, GroupCallDurationListProps, GroupCallPlanner } from '../contacts';
import type { ConnectionDialedSettings, ConnectToMeetingModalProps } from '../dialing';
import type { AddParticipantsModalProps, DialogKeys, SendInvitationParameters } from '../invitations';
import type { NavigationHelpers } from '../navigation';
import type { CaptionContext, ParticipantsStoreInstance } from '../participants';
import type { ConferenceEditorCapability } from '../server-features';
import type { CallPreparationPorts, Notificator } from '../shared';
import type { UserProfile } from '../user-profile';

export type ConferenceEntry = ConferenceListEntry;

export type FormDialogProps = {
  onClose: () => void;
  isHidden?: boolean;
  onChangeUnsaved?: (isUnsaved: boolean) => void;
};

export type ParticipantCaptionFormProps = {
  conference: string;
  getParticipant: ParticipantsStoreInstance['getParticipantByNumber'];
};

/** What a moderator can do to the participants of a conference without being in it. */
export type ParticipantTools = {
  openRemoteBrowser: (number: string) => void;
  hasAvailableOpenRemoteBrowser: () => boolean;
  getParticipantCaptionContext: (conference: string) => CaptionContext | undefined;
  openChangeWatermark: (conference: string, number: string) => void;
  ChangeParticipantCaptionForm: ComponentType<ParticipantCaptionFormProps>;
};

/** Each dialog is open for as long as it is mounted. */
type HomeViews = {
  ShouldUpdateInfo: ComponentType;
  AuthorizationGate: ComponentType<PropsWithChildren>;
  ConnectToMeetingModal: ComponentType<ConnectToMeetingModalProps>;
  AddParticipantsModal: ComponentType<AddParticipantsModalProps>;
  DateTimePickers: ComponentType<GroupCallDateTimePickersProps>;
  DurationList: ComponentType<GroupCallDurationListProps>;
  CreateConferenceFormModal: ComponentType<FormDialogProps & { onCreated?: (conference: string) => void }>;
  EditConferenceFormWithScheduleModal: ComponentType<FormDialogProps & { getConferenceNumber: () => string }>;
};

type Destinations = Pick<
  NavigationHelpers,
  | 'toEditSettingsConnectionProfile'
  | 'toAddSettingsConnectionProfile'
  | 'toSettingsConnectionProfiles'
  | 'toSettingsDevices'
>;

type Calls = Pick<
  CallEntryPoints,
  'callToServerByNumberWithConditionalConfirm' | 'callToServerByHistoryItemWithFullConfirmation'
>;

/** All that the home screen is given, once. Its parts receive the same record as `inputs`. */
export interface QuickStartInputs extends HomeViews, Destinations, Calls, ParticipantTools, DialogKeys {
  /** The user connection, and the server that it is with. */
  connectionStateStore: ConnectionState;
  serverApi: ServerApiBinding<ServerApi>;
  connectionDialedSettingsStore: ConnectionDialedSettings;
  connectionSettingsStore: ConnectionSettings;
  /** Under which others see the user. */
  getOwnName: () => string;
  callHistoryStore: CallHistoryStore;
  conferenceEditorStore: Pick<ConferenceEditorCapability, 'isAvailableConferenceEditor'>;
  profileStore: UserProfile;
  /** What keeps the client from the user's server. */
  getServerCertificateFault: () => CertificateFault | undefined;
  appStateState: { readonly isReadyApp: boolean };
  /** Not while a new version takes over in a browser tab: nothing connects then. Observable. */
  isRunning: () => boolean;
  notificator: Notificator;
  signalizatorCancelGroupCall: CallPreparationPorts['signalizatorCancelGroupCall'];
  /** Between two polls of the conferences, in ms. */
  requestInterval: number;
  emailInvitationTemplate: SendInvitationParameters['emailInvitationTemplate'];
  getKindOfCall: () => KindOfCall;
  hasRequiredAuth: () => boolean;
  /** A call or a stream lies over the screen. Observable. */
  hasCovered: () => boolean;
  reconnectToTelephony: () => void;
  /** Returns the end of the subscription. */
  onChangeModeratorPermissions: (callback: () => void) => () => void;
  createScheduledTemporaryConference: GroupCallPlanner;
}

export type WithInputs = { inputs: QuickStartInputs };
