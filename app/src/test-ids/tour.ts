/**
 * What the tour points at, clicks or waits for, under the folder that draws it and sets its `data-testid`. The element
 * needs a box of its own: one with `display: contents` counts as invisible.
 *
 * Each of `overlays` pauses the tour while it is visible. So it stands on content that leaves the page when the dialog
 * closes, such as its `Modal`, and never on the overlay around it.
 */
export const TOUR_TEST_IDS = {
  application: {
    overlays: { initialLoader: 'initial-loader' },
  },
  layout: {
    navigationItem: (routeId: string) => `navigation-item-${routeId}`,
    accountMenuAnchor: 'account-menu-anchor',
    accountMenu: 'account-menu',
    changeProfileEntry: 'account-menu-change-profile',
  },
  notifications: {
    overlays: { confirmation: 'notification-modal' },
  },
  settings: {
    videoSettingsEntry: 'settings-video-entry',
    audioSettingsEntry: 'settings-audio-entry',
    connectionProfiles: 'settings-connection-profiles',
  },
  deviceSettings: {
    videoPanel: 'video-settings-panel',
    videoPanelHeading: 'video-settings-heading',
    audioPanel: 'audio-settings-panel',
    audioPanelHeading: 'audio-settings-heading',
  },
  connectionProfiles: {
    addProfilePanel: 'add-connection-profile-panel',
    editProfilePanel: 'edit-connection-profile-panel',
    saveProfileButton: 'connection-profile-save',
  },
  firstRun: {
    overlays: {
      /** The screens of the setup, and the question for a name without signing in. */
      setup: 'first-run-setup',
      connectingText: 'connection-progress-connecting',
      failureText: 'connection-progress-failed',
      displayNameBeforeCall: 'display-name-before-call-modal',
    },
  },
  userProfile: {
    overlays: { avatarCropper: 'avatar-cropper-modal' },
  },
  dialing: {
    dialpad: 'dialpad',
    userPinInput: 'user-purgatory-pin-input',
    sessionPinInput: 'session-purgatory-pin-input',
  },
  callSwitch: {
    overlays: {
      incomingCallDuringCall: 'incoming-call-during-call-modal',
      incomingCall: 'incoming-call-modal',
      stopConferenceForIncomingCall: 'stop-conference-for-incoming-call-modal',
      stopConferenceOnExit: 'stop-conference-on-exit-modal',
      stopConferenceForStream: 'stop-conference-for-stream-modal',
      stopConferenceForOutgoingCall: 'stop-conference-for-outgoing-call-modal',
      stopConferenceForGroupCall: 'stop-conference-for-group-call-modal',
    },
  },
  inCall: {
    // "media" is the bar outside the user's and the session's call.
    microphoneButton: { user: 'user-call-mic', session: 'session-call-mic', media: 'media-actions-mic' },
    cameraButton: { user: 'user-call-camera', session: 'session-call-camera', media: 'media-actions-camera' },
    overlays: { outgoingCallLoader: 'outgoing-call-loader' },
  },
  sharing: {
    startShareAction: { user: 'user-call-start-share', session: 'session-call-start-share' },
    openShareAction: { user: 'user-call-open-share', session: 'session-call-open-share' },
    sharePanelResizeHandle: 'share-panel-resize-handle',
    overlays: { sourceSelection: 'share-source-modal' },
  },
  participants: {
    panel: {
      moderation: 'user-participants-panel',
      user: 'user-conference-participants-panel',
      session: 'session-conference-participants-panel',
      stream: 'stream-participants-panel',
    },
  },
  invitations: {
    // Those of a moderator's toolbar are with `liveConference`.
    copyLinkAction: { user: 'user-call-copy-link', session: 'session-call-copy-link', stream: 'stream-copy-link' },
    overlays: {
      fastCallTitle: 'fast-call-title',
      addParticipants: 'add-participants-modal',
      inviteOrAddParticipants: 'invite-or-add-participants-modal',
    },
  },
  liveConference: {
    // Each is in the moderator's toolbar of a conference, and in that of a stream.
    startRecordingButton: { conference: 'conference-start-recording', stream: 'stream-start-recording' },
    stopRecordingButton: { conference: 'conference-stop-recording', stream: 'stream-stop-recording' },
    layoutButton: { conference: 'conference-layout-button', stream: 'stream-layout-button' },
    layoutList: { conference: 'conference-layout-list', stream: 'stream-layout-list' },
    settingsButton: { conference: 'conference-settings-button', stream: 'stream-settings-button' },
    copyLinkAction: { conference: 'conference-toolbar-copy-link', stream: 'stream-toolbar-copy-link' },
  },
  chat: {
    panel: { user: 'user-chat-panel', session: 'session-chat-panel', stream: 'stream-chat-panel' },
    panelTitle: 'chat-panel-title',
  },
  reactions: {
    button: { user: 'user-reactions-button', session: 'session-reactions-button', stream: 'stream-reactions-button' },
    picker: { user: 'user-reactions-picker', session: 'session-reactions-picker', stream: 'stream-reactions-picker' },
  },
  wordRequest: {
    requestButton: 'request-word-button',
    cancelButton: 'cancel-word-request-button',
  },
  streams: {
    playbackControls: 'stream-playback-controls',
  },
  home: {
    quickActions: 'home-quick-actions',
    devicesSettingsButton: 'home-devices-settings',
    signInButton: 'home-sign-in',
    connectToMeetingButton: 'home-connect-to-meeting',
    startMeetingButton: 'home-start-meeting',
    createConferenceButton: 'home-create-conference',
    scheduleMeetingButton: 'home-schedule-meeting',
    callHistoryWidget: 'home-call-history',
    conferencesWidget: 'home-conferences',
    overlays: {
      connectToMeeting: 'connect-to-meeting-modal',
      myMeetings: 'my-meetings-modal',
      meetingInformation: 'meeting-information-modal',
      shareMeeting: 'share-meeting-modal',
      scheduling: 'scheduling-modal',
      cancelMeeting: 'cancel-meeting-modal',
      reconnect: 'sip-reconnect-modal',
      connect: 'sip-connect-modal',
    },
  },
  conferenceForm: {
    overlays: { create: 'create-conference-modal', edit: 'edit-conference-modal' },
  },
  conferenceSettings: {
    overlays: { conference: 'conference-settings-modal', stream: 'stream-settings-modal' },
  },
  whiteboard: {
    panel: 'whiteboard-panel',
    action: { user: 'user-call-whiteboard', session: 'session-call-whiteboard' },
  },
  remoteBrowser: {
    overlays: { session: 'remote-browser-modal' },
  },
  commandPalette: {
    overlays: { dialog: 'command-palette-modal' },
  },
  releaseNotes: {
    overlays: { content: 'release-notes-content' },
  },
} as const;
