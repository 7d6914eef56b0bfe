/*
 * Describes the steps outside a call: what each one points at and how that is brought onto the
 * page. The keys tie a step to its texts, and their order becomes the order in the catalog.
 * `testId` becomes the step's id, and its target too unless `targetIds` names others, so
 * `accountMenu` is known by its anchor but points at the menu. `clickNavigation` names steps by
 * those ids and not by the keys.
 */
import { DIALPAD_ROUTE } from '../../navigation';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { StepDefinition } from '../contracts';

const { home, layout, settings, deviceSettings, connectionProfiles, dialing } = TOUR_TEST_IDS;

/**
 * A profile is either added or edited, each in its own panel. The sign-in step takes whichever is
 * visible, both as its content and as its target.
 */
const profileForms = [connectionProfiles.addProfilePanel, connectionProfiles.editProfilePanel];
const dialpadItem = layout.navigationItem(DIALPAD_ROUTE.id);

/**
 * Reaches a settings panel through two openings at most. From the home screen the first goes
 * through `devicesSettingsButton` until `entry` or `heading` is visible, and the second goes
 * through `entry` until `heading` is. If the heading is there from the start, both find their
 * content and nothing is opened; the first would wait for or open something needlessly if it
 * listed `entry` alone.
 */
const deviceStep = (entry: string, panel: string, heading: string): StepDefinition => ({
  testId: entry,
  targetIds: [panel, entry],
  blockTargetInteraction: true,
  prepare: {
    openings: [
      { anchorId: home.devicesSettingsButton, contentId: [entry, heading] },
      { anchorId: entry, contentId: heading },
    ],
  },
});

/** In the order of the tour. Release notes name steps by these keys. */
export const beforeCallStepDefinitions = {
  quickActions: { testId: home.quickActions, blockTargetInteraction: true },
  settingsDevicesButton: { testId: home.devicesSettingsButton, blockTargetInteraction: true },
  cameraSettings: deviceStep(settings.videoSettingsEntry, deviceSettings.videoPanel, deviceSettings.videoPanelHeading),
  microphoneSettings: deviceStep(
    settings.audioSettingsEntry,
    deviceSettings.audioPanel,
    deviceSettings.audioPanelHeading,
  ),
  authorizeButton: {
    testId: home.signInButton,
    clickNavigation: [{ testId: home.signInButton, stepId: connectionProfiles.addProfilePanel }],
  },
  authorizationForm: {
    testId: connectionProfiles.addProfilePanel,
    targetIds: profileForms,
    clickNavigation: [{ testId: connectionProfiles.saveProfileButton, stepId: home.signInButton }],
    prepare: { openings: [{ anchorId: home.signInButton, contentId: profileForms, waitForElements: false }] },
  },
  accountMenu: {
    testId: layout.accountMenuAnchor,
    targetIds: [layout.accountMenu],
    blockTargetInteraction: true,
    prepare: { openings: [{ anchorId: layout.accountMenuAnchor, contentId: layout.accountMenu }] },
  },
  connectionProfiles: {
    testId: layout.changeProfileEntry,
    targetIds: [settings.connectionProfiles],
    blockTargetInteraction: true,
    prepare: {
      openings: [
        { anchorId: layout.accountMenuAnchor, contentId: [layout.changeProfileEntry, settings.connectionProfiles] },
        { anchorId: layout.changeProfileEntry, contentId: settings.connectionProfiles },
      ],
    },
  },
  connectMeetingButton: { testId: home.connectToMeetingButton },
  startTheMeetingButton: { testId: home.startMeetingButton },
  createConference: {
    testId: home.createConferenceButton,
    targetIds: [home.createConferenceButton, home.scheduleMeetingButton],
  },
  callHistoryWidget: { testId: home.callHistoryWidget, blockTargetInteraction: true },
  conferencesWidget: { testId: home.conferencesWidget, blockTargetInteraction: true },
  dialpad: {
    testId: dialpadItem,
    targetIds: [dialing.dialpad],
    prepare: { openings: [{ anchorId: dialpadItem, contentId: dialing.dialpad }] },
  },
} satisfies Record<string, StepDefinition>;
