/*
 * Asks the last moderator of a temporary conference how to leave it before something else happens.
 * `describe` turns the pending source into texts, a test id and the `isExit` flag, and the
 * component draws the same two choices for every source. A choice runs `switchCall`, with
 * 'stopConference' to end it for all or 'hangUp' to leave, and what was asked for follows from the
 * store. Escape and the close button drop the question instead.
 */
import './StopConferenceModal.css';

import {
  Button,
  CircularProgress,
  Heading,
  IconButton,
  Modal,
  ModalFooter,
  ModalHeader,
  useFormatMessage,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { getBrowserInfo } from '@pelora/utils';
import { observer } from 'mobx-react-lite';

import { TOUR_TEST_IDS } from '../../test-ids';
import type { CallSwitchSource } from '../store/sources';
import type { CallSwitchModalsProps } from './CallSwitchModals';

/**
 * Incoming calls have a modal of their own. Without them the compiler can narrow `source.data` in
 * each case below.
 */
type Source = Exclude<CallSwitchSource, { type: 'INCOMING_CALL' }>;

const { overlays } = TOUR_TEST_IDS.callSwitch;

/**
 * Title and button texts are returned as descriptors and formatted by the component; the subtitle
 * is formatted here, because its values come from the data of the particular source.
 */
function describe(source: Source, formatMessage: ReturnType<typeof useFormatMessage>) {
  // Shared by the outgoing calls, to a number or to a group. The other cases bring their own
  // button texts.
  const call = { end: texts.endAndCall, leave: texts.leaveAndCall, isExit: false };
  switch (source.type) {
    case 'OUTGOING_CALL_WITH_FULL_CONFIRM':
    case 'OUTGOING_CALL_WITH_CONDITIONAL_CONFIRM':
      return {
        ...call,
        testid: overlays.stopConferenceForOutgoingCall,
        title: texts.outgoingCall,
        subtitle: formatMessage(texts.callToNumber, { number: source.data.numberToCall }),
      };
    case 'GROUP_OUTGOING_CALL':
      return {
        ...call,
        testid: overlays.stopConferenceForGroupCall,
        title: texts.outgoingGroupCall,
        subtitle: formatMessage(texts.callToParticipants, { participants: source.data.description }),
      };
    case 'STREAM':
      return {
        testid: overlays.stopConferenceForStream,
        title: texts.movingToStream,
        subtitle: formatMessage(texts.moveToConferenceStream, { number: source.data.streamId }),
        end: texts.endGroupCallAndMoveToStream,
        leave: texts.leaveGroupCallAndMoveToStream,
        isExit: false,
      };
    // Takes the sources that lead to no other call or stream: hanging up, closing the window and
    // quitting. A new kind of source without a case of its own would land here too and be
    // described as an exit.
    default:
      return {
        testid: overlays.stopConferenceOnExit,
        title: texts.endConferenceForEveryone,
        subtitle: formatMessage(texts.endConferenceForEveryone),
        end: texts.endConferenceForEveryone,
        leave: texts.leaveTheConference,
        isExit: true,
      };
  }
}

/** The last moderator of a temporary conference ends it for everyone, or only leaves it. */
export const StopConferenceModal = observer(function StopConferenceModal({
  store: { state, executableActions },
  actionsOrchestrator,
  source,
}: CallSwitchModalsProps & { source: Source }) {
  const formatMessage = useFormatMessage();
  const { testid, title, subtitle, end, leave, isExit } = describe(source, formatMessage);
  const { switchCall } = executableActions;
  // True from the choice until its action settles. If the action fails, the dialog stays and both
  // buttons can be pressed again.
  const isBusy = state.hasActionInProgress();
  // Spread first in both buttons, so a prop written after it wins: that is how the first one
  // becomes red on exit.
  const look = { raised: true, size: 'wide', color: 'gray', disabled: isBusy } as const;
  // Follows the platform's habit: window controls are on the left in macOS.
  const closeSide = getBrowserInfo().isMacOS ? 'left' : 'right';

  // No handler is given for Enter, so the hook makes neither choice. `hideModal` is passed on
  // without its object, here and to the close button, so it must not depend on `this`.
  useKeyboardActions({ actionsOrchestrator, onPressEscapeButton: state.hideModal });

  return (
    <Modal size="auto" withBackdrop testid={testid}>
      <div className="stop-conference">
        <ModalHeader centered>
          <div className="stop-conference__titles">
            <Heading type="modal">{formatMessage(title)}</Heading>
            <p className="stop-conference__subtitle">{subtitle}</p>
          </div>
        </ModalHeader>
        <ModalFooter>
          <div className="stop-conference__buttons">
            <Button
              {...look}
              color={isExit ? 'red' : 'gray'}
              icon={isExit ? 'call_end' : 'videocam'}
              onClick={() => switchCall.execute('stopConference')}
            >
              {formatMessage(end)}
            </Button>
            <Button {...look} icon={isExit ? 'logout' : 'videocam'} onClick={() => switchCall.execute('hangUp')}>
              {formatMessage(leave)}
            </Button>
          </div>
        </ModalFooter>
        <div className={`stop-conference__close stop-conference__close--${closeSide}`}>
          <IconButton icon="close" size="medium-small" title={formatMessage(texts.close)} onClick={state.hideModal} />
        </div>
        {isBusy && <CircularProgress active backdrop alignment="center" color="primary" />}
      </div>
    </Modal>
  );
});
