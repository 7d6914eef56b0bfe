/*
 * Assembles the page's views from the root's parts. The work goes from the inside out: small slot
 * objects first, then the footer, workspace, toolbars and panels that take them, then the main
 * layout, and last the views that stand beside it. Factories get the whole parts object and, where
 * a view serves more than one connection or room, a kind such as 'user', 'session' or 'stream'.
 * They run while createScreens runs, not while React renders, so the component types stay the same
 * from one render to the next.
 */
import type { ConnectionKind } from '../connection';
import type { CallBarSlots, FooterSlots, RoomKind } from '../in-call';
import type { AsidePanels } from '../layout';
import type { ParticipantsPanelSlots } from '../participants';
import type { ModeratorToolbarSlots, ToolbarKind } from '../live-conference';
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
} from './wiring/chat';
import { createCommandSearch } from './wiring/command-palette';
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
} from './wiring/contacts';
import {
  createAudioChannelSettings,
  createAudioSettingsPanel,
  createChannelSettingsPanel,
  createDeviceControls,
  createInterpreterControls,
  createInterpreterPanel,
  createVideoSettingsPanel,
} from './wiring/device-settings';
import { createDialPadPanel, createSessionPinPanel, createTonePanel, createUserPinPanel } from './wiring/dialing';
import { createFeatureTour } from './wiring/feature-tour';
import { createDisplayNameOverlay, createInitialSetup } from './wiring/first-run';
import {
  createAddParticipantsToConferenceModal,
  createConferenceFormModals,
  createModerationModals,
} from './wiring/conference-form';
import { createConferenceSettingsButton } from './wiring/conference-settings';
import { createHomeScreen } from './wiring/home';
import {
  createFooter,
  createWorkspace,
  createWorkspaceBottom,
  createWorkspaceFloatContent,
  createWorkspaceTop,
} from './wiring/in-call';
import {
  createCaptionModals,
  createSessionConferenceParticipantsPanel,
  createStreamParticipantsPanel,
  createUserConferenceParticipantsPanel,
  createUserParticipantsPanel,
} from './wiring/participants';
import { createReactionsOverlay, createReactionsSender } from './wiring/reactions';
import { createReleaseNotes } from './wiring/release-notes';
import {
  createRemoteBrowserButton,
  createAddSurfoParticipantEntry,
  createRemoteBrowserModals,
  resolveHasAvailableOpenRemoteBrowser,
} from './wiring/remote-browser';
import {
  createAutoOpenSettingsPanel,
  createCallSettingsPanel,
  createDisplayNamePanel,
  createLaunchSettingsPanel,
  createNotificationSettingsPanel,
  createRemoteControlPanel,
  createUserSettingsForm,
  createHotKeysPanel,
  createInterfaceSettingsPanel,
  createSettingsPanel,
} from './wiring/settings';
import { createScreenShareAction, createScreenSharePreview, createSharePanel } from './wiring/sharing';
import { createSessionStatisticsPanel, createUserStatisticsPanel } from './wiring/statistics';
import {
  createStreamPlaybackControls,
  createStreamPlayer,
  createStreamResolutionMenu,
  createStreamsPanel,
} from './wiring/streams';
import { createWhiteboardAction, createWhiteboardPanel } from './wiring/whiteboard';
import { createRequestWord } from './wiring/word-request';
import { createModeratorToolbar, createStopTimeNotices, createStreamModeratorToolbar } from './wiring/live-conference';
import { createCopyLinkButton, createFastCallEntry, createInviteByEmailEntry } from './wiring/invitations';
import { createRootProviders } from './wiring/application';
import { createMainLayout } from './wiring/layout';
import { createNotificationsPanel, createNotificationsPlace } from './wiring/notifications';

/** All but what only the view itself adds. */
type Made = Omit<Parts, 'Providers' | 'Screens' | 'show'>;

/**
 * Builds the entries that a participants panel takes for one kind of room. The kind goes to the
 * three entries that add people; whether a remote browser can be opened is resolved from the parts
 * alone, so that answer does not depend on the room. Each call makes a new set, so the two panels
 * that pass 'user' have entries of their own and share no component types.
 */
const createParticipantsSlots = (parts: Made, kind: RoomKind): ParticipantsPanelSlots => ({
  inviteByEmail: createInviteByEmailEntry(parts, kind),
  fastCall: createFastCallEntry(parts, kind),
  addSurfoParticipant: createAddSurfoParticipantEntry(parts, kind),
  hasAvailableOpenRemoteBrowser: resolveHasAvailableOpenRemoteBrowser(parts),
});

/**
 * Maps the names by which the layout knows its aside panels to the components that fill them. The
 * names follow no single pattern and cannot be derived from the factories: GroupDetail comes from
 * createGroupPanel, and UserPurgatoryConnectionAsideContent from createUserPinPanel. Change a key
 * only together with whatever opens the panel by that name. All the factories run here, also those
 * of panels that the user may not open, so a factory must not count on its panel being in view.
 * Two factories get more than the parts and a room's slots would tell: the settings panel receives
 * its form and profile list ready made.
 */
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
  UserParticipantsAsideContent: createUserParticipantsPanel(parts, createParticipantsSlots(parts, 'user')),
  UserConferenceParticipantsAsideContent: createUserConferenceParticipantsPanel(
    parts,
    createParticipantsSlots(parts, 'user'),
  ),
  UserChatAsideContent: createUserChatPanel(parts),
  SessionConferenceParticipantsAsideContent: createSessionConferenceParticipantsPanel(
    parts,
    createParticipantsSlots(parts, 'session'),
  ),
  SessionChatAsideContent: createSessionChatPanel(parts),
  StreamParticipantsAsideContent: createStreamParticipantsPanel(parts, createParticipantsSlots(parts, 'stream')),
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

/**
 * Makes the call bar's slots for one connection; the footer calls it for 'user' and for 'session'.
 * All five factories get the same kind, so the controls of one bar cannot end up acting for
 * different connections. A slot that is added here appears in both bars, but not in the stream's,
 * which has a set of its own.
 */
const createCallBarSlots = (parts: Made, kind: ConnectionKind): CallBarSlots => ({
  RequestWord: createRequestWord(parts, kind),
  ReactionsSender: createReactionsSender(parts, kind),
  ActionScreenShare: createScreenShareAction(parts, kind),
  ActionWhiteBoard: createWhiteboardAction(parts, kind),
  AudioChannelSettings: createAudioChannelSettings(parts, kind),
});

/**
 * The stream's slots are written out rather than made by createCallBarSlots, because the set
 * differs: it shares RequestWord and ReactionsSender, has playback controls and a resolution menu,
 * and lacks screen sharing, the whiteboard and the audio channel settings. The interpreter and
 * device controls stand outside the three bars and get no kind, so there is one of each for the
 * whole footer.
 */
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

/**
 * Serves two toolbars, with 'conference' for the moderator's and 'stream' for the stream
 * moderator's. The kinds here are those of toolbars, not of connections: 'user' and 'session' do
 * not occur among them in this module.
 */
const createToolbarSlots = (parts: Made, kind: ToolbarKind): ModeratorToolbarSlots => ({
  ConferenceSettingsButton: createConferenceSettingsButton(parts, kind),
  RemoteBrowserButton: createRemoteBrowserButton(parts, kind),
});

/**
 * Arguments are evaluated before the call that takes them, so the innermost factories run first:
 * createFooterSlots, then createFooter, and createMainLayout only when the whole object is ready.
 * Mind the spreads: a later key replaces an earlier one of the same name. What createHomeScreen
 * returns would therefore win over StreamPlayer or InitialSetup, and what createChatBadges returns
 * over CommandSearch. The same holds for the conference form modals among the home screen's slots.
 */
const createLayout = (parts: Made) =>
  createMainLayout(parts, {
    bar: { CommandSearch: createCommandSearch(parts), ...createChatBadges(parts) },
    panels: createPanels(parts),
    Footer: createFooter(parts, createFooterSlots(parts)),
    Workspace: createWorkspace(parts, {
      StreamPlayer: createStreamPlayer(parts),
      ScreenSharePreview: createScreenSharePreview(parts),
      ModerationModals: createModerationModals(parts, {
        hasAvailableOpenRemoteBrowser: resolveHasAvailableOpenRemoteBrowser(parts),
      }),
      StopTimeNotices: createStopTimeNotices(parts),
      InitialSetup: createInitialSetup(parts),
      DisplayNameOverlay: createDisplayNameOverlay(parts),
      ...createHomeScreen(parts, {
        ShouldUpdateInfo: createShouldUpdateInfo(parts),
        AuthorizationGate: createAuthorizationFailureGate(parts),
        AddParticipantsModal: createAddParticipantsToConferenceModal(parts),
        hasAvailableOpenRemoteBrowser: resolveHasAvailableOpenRemoteBrowser(parts),
        ...createConferenceFormModals(parts),
      }),
    }),
    WorkspaceTop: createWorkspaceTop(parts, {
      ModeratorToolbar: createModeratorToolbar(parts, createToolbarSlots(parts, 'conference')),
      StreamModeratorToolbar: createStreamModeratorToolbar(parts, createToolbarSlots(parts, 'stream')),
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
  // These components must be made here and not inside Screens. A factory called during rendering
  // would give React a new component type each time, and React would then unmount the old view and
  // lose its state.
  const ChatProviders = createChatProviders(parts);
  const MainLayout = createLayout(parts);
  // Must come before createNotificationsPlace, which takes hasTourAhead. Among the views made here
  // this is the only result that one factory hands to another; the rest depend on nothing but the
  // parts.
  const { FeatureTour, hasTourAhead } = createFeatureTour(parts);
  const ReleaseNotes = createReleaseNotes(parts);
  const CallSwitch = createCallSwitch(parts);
  const RemoteBrowserModals = createRemoteBrowserModals(parts);
  const CaptionModals = createCaptionModals(parts);
  const NotificationsPlace = createNotificationsPlace(parts, { hasTourAhead });

  // The two are returned side by side: Screens does not wrap itself in Providers. Whoever renders
  // them has to put Screens inside, or its views go without the root's contexts.
  return {
    Providers: createRootProviders(parts),
    // ChatProviders surrounds the main layout alone, so a context that it provides does not reach
    // the six views after it. A view that needs the chat's contexts has to stay within MainLayout,
    // or the wrapper has to be widened. Those six are siblings of the layout, so they stay mounted
    // whatever the layout shows.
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
