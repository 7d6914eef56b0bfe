/*
 * Assembles the home screen and its form dialogs from the app's parts and from slots lent by other
 * features. Everything is gathered in one inputs object, which the screen and the dialog host both
 * receive along with a common FormDialogs instance. Values that change are mostly passed as
 * functions, so they are read when needed and not frozen at creation. The caption tools are built
 * separately and merged into the same inputs.
 */
import { type ComponentType, useCallback } from 'react';

import {
  FormDialogHost,
  FormDialogs,
  type ParticipantCaptionFormProps,
  type ParticipantTools,
  QuickStart,
  type QuickStartInputs,
} from '../../home';
import { emailInvitationTemplatePolicy } from '../../invitations';
import { ParticipantCaptionFormHost } from '../../participants';
import {
  ACTIONS_PRIORITY,
  createLateView,
  openConferenceCaptionModal,
  openRemoteBrowser,
  subscribeOpenChangeWatermark,
  withNextActionPriority,
} from '../../shared';
import type { Needs } from '../parts';

/** What other features lend the home screen. */
type Slots = Pick<
  QuickStartInputs,
  | 'ShouldUpdateInfo'
  | 'AuthorizationGate'
  | 'AddParticipantsModal'
  | 'CreateConferenceFormModal'
  | 'EditConferenceFormWithScheduleModal'
  | 'hasAvailableOpenRemoteBrowser'
>;

/**
 * Kept as a separate union because createCaptionTools requires these parts and createHomeScreen,
 * which calls it with its own parts, must require them too.
 */
type CaptionNeeds =
  | 'actionsOrchestrator'
  | 'notificator'
  | 'profileStore'
  | 'serverApiInstance'
  | 'userConnectionStateStore'
  | 'userServerFeaturesStore'
  | 'hasRegularAuthForUserServer';

/**
 * Gives the tools for changing a participant's caption. The context function decides whether the
 * change is possible, and the form asks the same function, so both follow one rule.
 */
function createCaptionTools(
  parts: Needs<CaptionNeeds>,
): Pick<ParticipantTools, 'getParticipantCaptionContext' | 'openChangeWatermark' | 'ChangeParticipantCaptionForm'> {
  const actionsOrchestrator = withNextActionPriority(parts.actionsOrchestrator);
  // Yields a context only when the server URL is known, the user has regular authorization, the
  // profile names them moderator of this very conference, and the server offers the watermark
  // change. If one of these fails the result is undefined, which callers have to handle. The
  // checks run anew at every call.
  const getParticipantCaptionContext = (conference: string) => {
    const serverUrl = parts.userConnectionStateStore.state.getSipServerUrl();
    const isAllowed =
      parts.hasRegularAuthForUserServer() &&
      parts.profileStore.state.hasModerator(conference) &&
      parts.userServerFeaturesStore.hasAvailableChangeWatermark();
    return serverUrl && isAllowed ? { serverUrl, conference } : undefined;
  };
  // Declared once per createCaptionTools call, not inside a render, so React sees the same
  // component type each time and keeps the form's state.
  function ConferenceParticipantCaptionForm({ conference, getParticipant }: ParticipantCaptionFormProps) {
    // Keeps the same function between renders while the conference is unchanged, so effects in the
    // host that depend on it needn't run again. The scope below is tied to the conference as well:
    // number 305 gives "conference:305".
    const getContext = useCallback(() => getParticipantCaptionContext(conference), [conference]);
    return (
      <ParticipantCaptionFormHost
        {...{ getContext, getParticipant, subscribeOpenChangeWatermark, actionsOrchestrator }}
        scope={`conference:${conference}`}
        notificator={parts.notificator}
        participantsAPI={parts.serverApiInstance.participantsAPI}
      />
    );
  }
  return {
    getParticipantCaptionContext,
    openChangeWatermark: openConferenceCaptionModal,
    ChangeParticipantCaptionForm: ConferenceParticipantCaptionForm,
  };
}

export function createHomeScreen(
  parts: Needs<
    | CaptionNeeds
    | 'appState'
    | 'isRunning'
    | 'configuration'
    | 'shellApi'
    | 'navigation'
    | 'userServerApi'
    | 'connectionSettingsStore'
    | 'getOwnName'
    | 'sessionConnectionDialedSettingsStore'
    | 'callHistoryStore'
    | 'onChangeActiveTokens'
    | 'conferenceEditorCapability'
    | 'GroupCallPlanner'
    | 'getKindOfCall'
    | 'hasActiveCallOrStream'
    | 'hasBusyOutgoingCall'
    | 'hasCallInProgress'
    | 'withRegularAuthGuard'
    | 'restartUserAutoConnect'
    | 'signalizatorCancelGroupCall'
    | 'getServerCertificateFault'
    | 'callToServerByNumberWithConditionalConfirm'
    | 'callToServerByHistoryItemWithFullConfirmation'
  >,
  slots: Slots,
): Record<'HomeScreen' | 'HomeForms', ComponentType> {
  const { connectionSettingsStore, profileStore, navigation } = parts;
  // The date pickers and the duration list come from the same module, so whichever is needed first
  // also brings in the code of the other.
  const loadContacts = () => import('../../contacts/late');
  // The slots and the caption tools are spread first, so a key written out below replaces one of
  // the same name. The request interval falls back to 60,000 only when the configuration has null
  // or undefined there; a configured 0 would be kept. The invitation template is computed once,
  // when the screen is created.
  const inputs: QuickStartInputs = {
    ...slots,
    ...createCaptionTools(parts),
    ConnectToMeetingModal: createLateView(async () => (await import('../../dialing/late')).ConnectToMeetingModal),
    DateTimePickers: createLateView(async () => (await loadContacts()).GroupCallDateTimePickers),
    DurationList: createLateView(async () => (await loadContacts()).GroupCallDurationList),

    connectionStateStore: parts.userConnectionStateStore,
    serverApi: parts.userServerApi,
    connectionDialedSettingsStore: parts.sessionConnectionDialedSettingsStore,
    connectionSettingsStore,
    getOwnName: parts.getOwnName,
    callHistoryStore: parts.callHistoryStore,
    conferenceEditorStore: parts.conferenceEditorCapability,
    profileStore,
    getServerCertificateFault: parts.getServerCertificateFault,
    appStateState: parts.appState,
    isRunning: parts.isRunning,
    notificator: parts.notificator,
    signalizatorCancelGroupCall: parts.signalizatorCancelGroupCall,
    actionsOrchestrator: parts.actionsOrchestrator,
    actionsPriority: ACTIONS_PRIORITY.modals,
    requestInterval: parts.configuration.INTERVAL_REQUEST_CONFERENCES ?? 60_000,
    emailInvitationTemplate: emailInvitationTemplatePolicy(parts.shellApi),

    toEditSettingsConnectionProfile: navigation.toEditSettingsConnectionProfile,
    toAddSettingsConnectionProfile: navigation.toAddSettingsConnectionProfile,
    toSettingsConnectionProfiles: navigation.toSettingsConnectionProfiles,
    toSettingsDevices: navigation.toSettingsDevices,
    getKindOfCall: parts.getKindOfCall,
    hasRequiredAuth: () => connectionSettingsStore.isRegisteredUser,
    // One of the four conditions is enough. An outgoing or pending call and a redial count as well
    // as an active call or stream, so the answer doesn't drop to false between the attempts of a
    // call.
    hasCovered: () =>
      parts.hasActiveCallOrStream() ||
      parts.hasBusyOutgoingCall() ||
      parts.hasCallInProgress() ||
      parts.userConnectionStateStore.state.hasRedial(),
    reconnectToTelephony() {
      // The server may have given the account a new password meanwhile.
      profileStore.executableActions.refresh.execute();
      parts.restartUserAutoConnect();
    },
    openRemoteBrowser,
    callToServerByNumberWithConditionalConfirm: parts.callToServerByNumberWithConditionalConfirm,
    callToServerByHistoryItemWithFullConfirmation: parts.callToServerByHistoryItemWithFullConfirmation,
    createScheduledTemporaryConference: parts.GroupCallPlanner,
    // Registers one listener with two sources, so a change of permissions and a change of tokens
    // lead to the same onChange. The caller owns the returned function and must call it, or both
    // subscriptions outlive the caller.
    onChangeModeratorPermissions: (onChange) => {
      const offPermissions = profileStore.executableActions.subscribeModeratorPermissions.subscribe({ onChange });
      // A server that has refused the old token answers to the new one.
      const offTokens = parts.onChangeActiveTokens(onChange);
      // Releases both subscriptions together; leaving one out would keep calling the listener
      // after its owner has gone.
      return () => {
        offPermissions();
        offTokens();
      };
    },
  };
  // The screen and the dialog host must get this same instance, since it is the link through which
  // a dialog opened on the screen reaches the host. It is created outside the components, so
  // rendering doesn't reset it.
  const dialogs = new FormDialogs();
  return {
    HomeScreen: () => <QuickStart inputs={inputs} dialogs={dialogs} />,
    HomeForms: parts.withRegularAuthGuard(() => <FormDialogHost inputs={inputs} dialogs={dialogs} />),
  };
}
