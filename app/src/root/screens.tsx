import type { ConnectionKind } from '../connection';
import type { CallBarSlots, FooterSlots } from '../in-call';
import type { AsidePanels } from '../layout';
import type { Needs, Parts } from './parts';
import { createCallHistoryPanel } from './wiring/call-history';
import { createCallSwitch } from './wiring/call-switch';
import {
  createChatBadges,
  createChatProviders,
  createQuilloPanel,
  createSessionChatPanel,
  createStreamChatPanel,
  createUserChatPanel,
} from './pending/chat';
import { createCommandSearch } from './pending/command-palette';
import {
  createAddProfilePanel,
  createAuthorizationFailureGate,
  createConnectionProfilesList,
  createEditProfilePanel,
  createShouldUpdateInfo,
} from './wiring/connection-profiles';
import {
  createAddCallParticipantsPanel,
  createAddContactPanel,
  createAddGroupPanel,
  createAddPeerToPeerParticipantsPanel,
  createAddressBookContactPanel,
  createAddressBookPanel,
  createAddStreamParticipantsPanel,
  createContactPanel,
  createContactsPanel,
  createEditContactPanel,
  createEditGroupPanel,
  createGroupCallPanel,
  createGroupPanel,
  createGroupsPanel,
  createPeerToPeerParticipantsPanel,
} from './pending/contacts';
import {
  createAudioChannelSettings,
  createAudioSettingsPanel,
  createChannelSettingsPanel,
  createDeviceControls,
  createInterpreterControls,
  createInterpreterPanel,
  createVideoSettingsPanel,
} from './pending/device-settings';
import { createDialPadPanel, createSessionPinPanel, createTonePanel, createUserPinPanel } from './wiring/dialing';
import { createFeatureTour } from './pending/feature-tour';
import { createDisplayNameOverlay, createInitialSetup } from './wiring/first-run';
import { createHomeScreen } from './pending/home';
import {
  createFooter,
  createWorkspace,
  createWorkspaceBottom,
  createWorkspaceFloatContent,
  createWorkspaceTop,
} from './wiring/in-call';
import {
  createCaptionModals,
  createModerationModals,
  createSessionConferenceParticipantsPanel,
  createStreamParticipantsPanel,
  createUserConferenceParticipantsPanel,
  createUserParticipantsPanel,
} from './pending/participants';
import { createReactionsOverlay, createReactionsSender } from './pending/reactions';
import { createReleaseNotes } from './pending/release-notes';
import { createRemoteBrowserModals } from './pending/remote-browser';
import {
  createAutoOpenSettingsPanel,
  createCallSettingsPanel,
  createDisplayNamePanel,
  createLaunchSettingsPanel,
  createNotificationSettingsPanel,
  createRemoteControlPanel,
  createUserSettingsForm,
} from './pending/settings';
import { createScreenShareAction, createScreenSharePreview, createSharePanel } from './pending/sharing';
import { createSessionStatisticsPanel, createUserStatisticsPanel } from './pending/statistics';
import {
  createStreamPlaybackControls,
  createStreamPlayer,
  createStreamResolutionMenu,
  createStreamsPanel,
} from './pending/streams';
import { createWhiteboardAction, createWhiteboardPanel } from './pending/whiteboard';
import { createRequestWord } from './pending/word-request';
import { createModeratorToolbar, createStopTimeNotices, createStreamModeratorToolbar } from './pending/live-conference';
import { createCopyLinkButton } from './pending/invitations';
import { createRootProviders } from './wiring/application';
import { createMainLayout } from './wiring/layout';
import { createNotificationsPanel, createNotificationsPlace } from './wiring/notifications';
import { createHotKeysPanel, createInterfaceSettingsPanel, createSettingsPanel } from './wiring/settings';

/** All but what only the view itself adds. */
type Made = Omit<Parts, 'Providers' | 'Screens' | 'show'>;

const createPanels = (parts: Made): AsidePanels => ({
  AsideContentEditConnectionProfile: createEditProfilePanel(parts),
  AsideContentAddConnectionProfile: createAddProfilePanel(parts),
  AsideContentEditDisplayName: createDisplayNamePanel(parts),
  AsideContentAddParticipantsPeerToPeer: createAddPeerToPeerParticipantsPanel(parts),
  AsideContentParticipantsPeerToPeer: createPeerToPeerParticipantsPanel(parts),
  AsideContentAddCallParticipants: createAddCallParticipantsPanel(parts),
  AsideContentAddStreamParticipants: createAddStreamParticipantsPanel(parts),
  AsideContentContactInfo: createContactPanel(parts),
  AsideContentAddressBookContactInfo: createAddressBookContactPanel(parts),
  AsideContentGroupCall: createGroupCallPanel(parts),
  UserParticipantsAsideContent: createUserParticipantsPanel(parts),
  UserConferenceParticipantsAsideContent: createUserConferenceParticipantsPanel(parts),
  UserChatAsideContent: createUserChatPanel(parts),
  SessionConferenceParticipantsAsideContent: createSessionConferenceParticipantsPanel(parts),
  SessionChatAsideContent: createSessionChatPanel(parts),
  StreamParticipantsAsideContent: createStreamParticipantsPanel(parts),
  StreamChatAsideContent: createStreamChatPanel(parts),
  CallDialPadAsideContent: createDialPadPanel(parts),
  NotificationsAsideContent: createNotificationsPanel(parts),
  CallHistoryAsideContent: createCallHistoryPanel(parts),
  AddContactAsideContent: createAddContactPanel(parts),
  EditContactAsideContent: createEditContactPanel(parts),
  AddGroupForm: createAddGroupPanel(parts),
  EditGroupForm: createEditGroupPanel(parts),
  GroupDetail: createGroupPanel(parts),
  GroupsAsideContent: createGroupsPanel(parts),
  AddressBookAsideContent: createAddressBookPanel(parts),
  ContactsAsideContent: createContactsPanel(parts),
  SettingsDevicesAudioAsideContent: createAudioSettingsPanel(parts),
  SettingsDevicesVideoAsideContent: createVideoSettingsPanel(parts),
  AdditionalCallSettingsAside: createCallSettingsPanel(parts),
  InterfaceSettingsAside: createInterfaceSettingsPanel(parts),
  RemoteControlSettingsAside: createRemoteControlPanel(parts),
  LaunchUpdateAdditionalSettingsAside: createLaunchSettingsPanel(parts),
  NotificationAdditionalSettingsAside: createNotificationSettingsPanel(parts),
  AutoOpenWindowsSettingsAside: createAutoOpenSettingsPanel(parts),
  HotKeys: createHotKeysPanel(parts),
  SettingsAsideContent: createSettingsPanel(parts, {
    UserSettingsForm: createUserSettingsForm(parts),
    ConnectionProfiles: createConnectionProfilesList(parts),
  }),
  UserPurgatoryConnectionAsideContent: createUserPinPanel(parts),
  SessionPurgatoryConnectionAsideContent: createSessionPinPanel(parts),
  UserDTMFDialPadAsideContent: createTonePanel(parts),
  SessionDTMFDialPadAsideContent: createTonePanel(parts),
  UserCallStatisticsAsideContent: createUserStatisticsPanel(parts),
  SessionCallStatisticsAsideContent: createSessionStatisticsPanel(parts),
  AsideContentChannelsSettingsInterpreter: createChannelSettingsPanel(parts),
  AsideContentInterpreter: createInterpreterPanel(parts),
  AsideContentStreamsList: createStreamsPanel(parts),
  QuilloListAsideContent: createQuilloPanel(parts),
});

const createCallBarSlots = (parts: Made, kind: ConnectionKind): CallBarSlots => ({
  RequestWord: createRequestWord(parts, kind),
  ReactionsSender: createReactionsSender(parts, kind),
  ActionScreenShare: createScreenShareAction(parts, kind),
  ActionWhiteBoard: createWhiteboardAction(parts, kind),
  AudioChannelSettings: createAudioChannelSettings(parts, kind),
});

const createFooterSlots = (parts: Made): FooterSlots => ({
  user: createCallBarSlots(parts, 'user'),
  session: createCallBarSlots(parts, 'session'),
  stream: {
    RequestWord: createRequestWord(parts, 'stream'),
    ReactionsSender: createReactionsSender(parts, 'stream'),
    PlaybackControls: createStreamPlaybackControls(parts),
    ResolutionMenu: createStreamResolutionMenu(parts),
  },
  interpreter: createInterpreterControls(parts),
  devices: createDeviceControls(parts),
});

const createLayout = (parts: Made) =>
  createMainLayout(parts, {
    bar: { CommandSearch: createCommandSearch(parts), ...createChatBadges(parts) },
    panels: createPanels(parts),
    Footer: createFooter(parts, createFooterSlots(parts)),
    Workspace: createWorkspace(parts, {
      StreamPlayer: createStreamPlayer(parts),
      ScreenSharePreview: createScreenSharePreview(parts),
      ModerationModals: createModerationModals(parts),
      StopTimeNotices: createStopTimeNotices(parts),
      InitialSetup: createInitialSetup(parts),
      DisplayNameOverlay: createDisplayNameOverlay(parts),
      HomeScreen: createHomeScreen(parts, {
        ShouldUpdateInfo: createShouldUpdateInfo(parts),
        AuthorizationFailureGate: createAuthorizationFailureGate(parts),
      }),
    }),
    WorkspaceTop: createWorkspaceTop(parts, {
      ModeratorToolbar: createModeratorToolbar(parts),
      StreamModeratorToolbar: createStreamModeratorToolbar(parts),
      CopyLinkButton: createCopyLinkButton(parts),
    }),
    WorkspaceBottom: createWorkspaceBottom(parts, {
      user: createWhiteboardPanel(parts, 'user'),
      session: createWhiteboardPanel(parts, 'session'),
    }),
    WorkspacePanel: createSharePanel(parts),
    WorkspaceLayoutContent: createReactionsOverlay(parts),
    WorkspaceFloatContentRight: createWorkspaceFloatContent(parts),
  });

/** Everything that the page shows, and the contexts in which it does. */
export function createScreens(parts: Made): Needs<'Providers' | 'Screens'> {
  const ChatProviders = createChatProviders(parts);
  const MainLayout = createLayout(parts);
  const FeatureTour = createFeatureTour(parts);
  const ReleaseNotes = createReleaseNotes(parts);
  const CallSwitch = createCallSwitch(parts);
  const RemoteBrowserModals = createRemoteBrowserModals(parts);
  const CaptionModals = createCaptionModals(parts);
  const NotificationsPlace = createNotificationsPlace(parts);

  return {
    Providers: createRootProviders(parts),
    Screens: () => (
      <>
        <ChatProviders>
          <MainLayout />
        </ChatProviders>
        <FeatureTour />
        <ReleaseNotes />
        <CallSwitch />
        <RemoteBrowserModals />
        <CaptionModals />
        <NotificationsPlace />
      </>
    ),
  };
}
