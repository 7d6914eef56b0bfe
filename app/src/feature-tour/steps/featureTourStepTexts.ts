/*
 * Gives each step its placement, title and content under the key that the definition tables use.
 * Only message descriptors are kept, so no text is put into a language when the module loads.
 * `StepKey` is derived from the table, which makes this the place where a new step gets its name.
 * `scheduleMeetingTexts` stands outside it, being a second wording for one step and not a step of
 * its own.
 */
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';

import type { Placement } from '../contracts';

/**
 * Checks each placement against `Placement`, which the table below doesn't do by itself as it has
 * no annotation.
 */
const say = (placement: Placement, title: MessageDescriptor, content: MessageDescriptor) => ({
  placement,
  title,
  content,
});

/**
 * The order of the entries has no effect on the tour; that comes from the definition tables. The
 * literal keys must be kept, since an annotation such as `Record<string, …>` would widen `StepKey`
 * to `string`. A title doesn't identify a step: `authorizeButton` and `authorizationForm` share
 * theirs and differ in content. The placement of `createConference` is also used when its texts
 * are replaced by `scheduleMeetingTexts`, so a change of placement belongs here.
 */
export const featureTourStepTexts = {
  quickActions: say('right', texts.featureTourQuickActionsTitle, texts.featureTourQuickActionsContent),
  settingsDevicesButton: say(
    'right',
    texts.featureTourSettingsDevicesButtonTitle,
    texts.featureTourSettingsDevicesButtonContent,
  ),
  cameraSettings: say('right', texts.featureTourCameraSettingsTitle, texts.featureTourCameraSettingsContent),
  microphoneSettings: say(
    'right',
    texts.featureTourMicrophoneSettingsTitle,
    texts.featureTourMicrophoneSettingsContent,
  ),
  authorizeButton: say('right', texts.featureTourAuthorizeButtonTitle, texts.featureTourAuthorizeButtonContent),
  authorizationForm: say('right', texts.featureTourAuthorizeButtonTitle, texts.featureTourAuthorizationFormContent),
  accountMenu: say('right', texts.featureTourAccountMenuTitle, texts.featureTourAccountMenuContent),
  connectionProfiles: say(
    'right',
    texts.featureTourConnectionProfilesTitle,
    texts.featureTourConnectionProfilesContent,
  ),
  connectMeetingButton: say(
    'right',
    texts.featureTourConnectMeetingButtonTitle,
    texts.featureTourConnectMeetingButtonContent,
  ),
  startTheMeetingButton: say(
    'right',
    texts.featureTourStartTheMeetingButtonTitle,
    texts.featureTourStartTheMeetingButtonContent,
  ),
  createConference: say('right', texts.featureTourCreateConferenceTitle, texts.featureTourCreateConferenceContent),
  callHistoryWidget: say('left', texts.featureTourHeaderCallHistoryTitle, texts.featureTourHeaderCallHistoryContent),
  conferencesWidget: say('left', texts.featureTourMyMeetingsModalTitle, texts.featureTourMyMeetingsModalContent),
  dialpad: say('right', texts.featureTourDialpadTitle, texts.featureTourDialpadContent),
  purgatoryPin: say('right', texts.featureTourPurgatoryPinTitle, texts.featureTourPurgatoryPinContent),
  callActionsMic: say('top', texts.featureTourCallActionsMicTitle, texts.featureTourCallActionsMicContent),
  callActionsVideocam: say(
    'top',
    texts.featureTourCallActionsVideocamTitle,
    texts.featureTourCallActionsVideocamContent,
  ),
  reactionsPopup: say('top', texts.featureTourReactionsPopupTitle, texts.featureTourReactionsPopupContent),
  requestWord: say('top', texts.featureTourRequestWordTitle, texts.featureTourRequestWordContent),
  whiteboardPanel: say('top', texts.featureTourWhiteboardPanelTitle, texts.featureTourWhiteboardPanelContent),
  presentation: say('top', texts.featureTourPresentationTitle, texts.featureTourPresentationContent),
  streamPlayback: say('top', texts.featureTourStreamPlaybackTitle, texts.featureTourStreamPlaybackContent),
  participantsPanel: say('right', texts.featureTourParticipantsTitle, texts.featureTourParticipantsContent),
  chatPanel: say('right', texts.featureTourChatTitle, texts.featureTourChatContent),
  recordingConference: say('bottom', texts.featureTourRecordingTitle, texts.featureTourRecordingContent),
  mosaicLayout: say('bottom', texts.featureTourLayoutTitle, texts.featureTourLayoutContent),
  conferenceSettings: say(
    'bottom',
    texts.featureTourConferenceSettingsTitle,
    texts.featureTourConferenceSettingsContent,
  ),
  copyLink: say('bottom', texts.featureTourCopyLinkTitle, texts.featureTourCopyLinkContent),
};

/** In the place of `createConference`, at a server that has no conference editor. */
export const scheduleMeetingTexts = say(
  'right',
  texts.featureTourScheduleMeetingTitle,
  texts.featureTourScheduleMeetingContent,
);

/**
 * Grows with the table. The catalog reads the placement of every key while it is being built, so a
 * definition under a key that has no entry here makes the building throw, even if its step would
 * never be reached.
 */
export type StepKey = keyof typeof featureTourStepTexts;
