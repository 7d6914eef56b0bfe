/*
 * Describes the steps for a call, a waiting room and a broadcast. One control can have several
 * test ids, one for each place where it may appear, so a step often takes one of them as its
 * lasting `testId` and lists them all as targets. The id needn't be a target itself:
 * `whiteboardPanel` is known by its panel but points at `whiteboard.action`. The catalog adds the
 * wait for a call, so no step states it here.
 */
import { routes } from '../../navigation';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { StepDefinition } from '../contracts';

const { layout, dialing, inCall, reactions, wordRequest, whiteboard, sharing, streams } = TOUR_TEST_IDS;
const { participants, chat, liveConference, invitations } = TOUR_TEST_IDS;

/**
 * Joins the values of the records in order: `{ user: 'a', conference: 'b' }` and `{ user: 'c' }`
 * give `['a', 'b', 'c']`. A place added to one of these records becomes a target without a change
 * here.
 */
const everywhere = (...elements: Record<string, string>[]) => elements.flatMap((places) => Object.values(places));
/**
 * Gives the navigation items of several routes as alternatives, for panels that are reached by a
 * different route in each kind of call.
 */
const barItems = (...items: { id: string }[]) => items.map(({ id }) => layout.navigationItem(id));
/**
 * A single opening with alternatives on both sides. One visible id of `contentId` is enough for it
 * to count as open. `waitForElements` keeps its default, so the step waits until the content or an
 * anchor is there.
 */
const opening = (anchorId: string[], contentId: string[]) => ({ openings: [{ anchorId, contentId }] });

/**
 * Serves as target and as content to wait for, so a visible input of either kind means that
 * nothing has to be opened.
 */
const pinInputs = [dialing.userPinInput, dialing.sessionPinInput];

/** In the order of the tour. Release notes name steps by these keys. */
export const inCallStepDefinitions = {
  purgatoryPin: {
    testId: dialing.userPinInput,
    targetIds: pinInputs,
    prepare: opening(barItems(routes.USER_PURGATORY_ROUTE, routes.SESSION_PURGATORY_ROUTE), pinInputs),
  },
  callActionsMic: { testId: inCall.microphoneButton.user, targetIds: everywhere(inCall.microphoneButton) },
  callActionsVideocam: { testId: inCall.cameraButton.user, targetIds: everywhere(inCall.cameraButton) },
  reactionsPopup: {
    testId: reactions.picker.user,
    targetIds: everywhere(reactions.picker),
    prepare: opening(everywhere(reactions.button), everywhere(reactions.picker)),
  },
  requestWord: { testId: wordRequest.requestButton, targetIds: [wordRequest.requestButton, wordRequest.cancelButton] },
  whiteboardPanel: { testId: whiteboard.panel, targetIds: everywhere(whiteboard.action) },
  presentation: {
    testId: sharing.startShareAction.user,
    targetIds: [...everywhere(sharing.openShareAction), sharing.sharePanelResizeHandle],
  },
  streamPlayback: { testId: streams.playbackControls },
  participantsPanel: {
    testId: participants.panel.moderation,
    targetIds: everywhere(participants.panel),
    blockTargetInteraction: true,
    prepare: opening(
      barItems(
        routes.PARTICIPANTS_ROUTE,
        routes.CONFERENCE_PARTICIPANTS_ROUTE,
        routes.SESSION_CONFERENCE_PARTICIPANTS_ROUTE,
        routes.STREAM_PARTICIPANTS_ROUTE,
      ),
      everywhere(participants.panel),
    ),
  },
  chatPanel: {
    testId: chat.panelTitle,
    targetIds: everywhere(chat.panel),
    prepare: opening(barItems(routes.USER_CHAT_ROUTE, routes.SESSION_CHAT_ROUTE, routes.STREAM_CHAT_ROUTE), [
      chat.panelTitle,
    ]),
  },
  recordingConference: {
    testId: liveConference.startRecordingButton.conference,
    targetIds: everywhere(liveConference.startRecordingButton, liveConference.stopRecordingButton),
  },
  mosaicLayout: {
    testId: liveConference.layoutButton.conference,
    targetIds: everywhere(liveConference.layoutList),
    prepare: opening(everywhere(liveConference.layoutButton), everywhere(liveConference.layoutList)),
  },
  conferenceSettings: {
    testId: liveConference.settingsButton.conference,
    targetIds: everywhere(liveConference.settingsButton),
  },
  copyLink: {
    testId: liveConference.copyLinkAction.conference,
    targetIds: everywhere(liveConference.copyLinkAction, invitations.copyLinkAction),
  },
} satisfies Record<string, StepDefinition>;
