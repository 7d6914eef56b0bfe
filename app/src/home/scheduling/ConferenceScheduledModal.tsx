/*
 * Shows the result of scheduling: the start time, the link to join, and ways to add participants
 * or cancel the conference. The conference comes in as finished data from
 * SchedulingConferenceModal, and the parent decides through closeModal when the dialog goes. Two
 * flags steer it: one puts the participant picker beside the dialog, the other replaces the link
 * with a spinner and takes the footer away while a cancellation runs. Both flags also limit what
 * the keyboard may do.
 */
import './scheduling.css';

import {
  Button,
  CircularProgressLarge,
  Heading,
  Icon,
  Modal,
  ModalActions,
  ModalActionsItem,
  ModalContent,
  ModalFooter,
  ModalHeader,
  Text,
  useBoolean,
  useKeyboardActions,
  useLocale,
} from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';

import { Dialog, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { WithInputs } from '../contracts';
import { AddParticipantsToConference } from '../details/AddParticipantsToConference';
import { useTrackedCancelMeeting } from '../useTrackedCancelMeeting';
import { ConferenceLinkField } from './ConferenceLinkField';
import type { ScheduledConference } from './SchedulingConferenceModal';

type Props = WithInputs & { serverUrl: string; scheduled: ScheduledConference; closeModal: () => void };

/**
 * The h23 cycle counts hours from 00 to 23 whatever the locale prefers, so three in the afternoon
 * reads 15:00 and midnight starts at 00, not 24.
 */
const START_FORMAT: Intl.DateTimeFormatOptions = {
  weekday: 'long',
  year: 'numeric',
  month: 'long',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
};

/**
 * Gets the rejection reason of a failed cancellation as its argument.
 */
const logFailure = createDebugLogger('ActionCancelScheduledMeeting').resolveDebugByMessage('error');

/**
 * The timestamp is in milliseconds, as Date takes it, and is shown in the time zone of the user's
 * device.
 */
function ScheduledHeader({ timestamp }: { timestamp: number }) {
  const formatMessage = useMessages();
  const locale = useLocale();
  return (
    <ModalHeader centered>
      <div className="scheduling__result">
        <Icon isOutlined icon="event_available" size="medium" color="primary" />
        <Heading type="headline5">{formatMessage(texts.conferenceScheduled)}</Heading>
        <Text color="gray">{new Date(timestamp).toLocaleString(locale, START_FORMAT)}</Text>
      </div>
    </ModalHeader>
  );
}

function CancelScheduledConferenceButton({ onClick }: { onClick: () => void }) {
  const formatMessage = useMessages();
  return (
    <Button size="medium" color="red" testid={TOUR_TEST_IDS.home.overlays.cancelMeeting} onClick={onClick}>
      {formatMessage(texts.cancelConference)}
    </Button>
  );
}

export function ConferenceScheduledModal({ inputs, serverUrl, scheduled, closeModal }: Props) {
  const formatMessage = useMessages();
  const { number: conference, pin, openConference, timestamp } = scheduled;
  // The dialog stays mounted under the picker, so closing the picker leads back to the link.
  const [isAdding, openPicker, closePicker] = useBoolean();
  const [isCancelling, beginCancelling, endCancelling] = useBoolean();
  const trackedCancelMeeting = useTrackedCancelMeeting(inputs);

  // The hook is handed beginCancelling instead of it being called here, so the hook decides when
  // the spinner appears. Success closes the dialog. A rejection is only logged and leaves the
  // dialog open, and endCancelling then brings back the link and the buttons for another try.
  // Since logFailure is the second argument of then, it handles a failed cancellation but not an
  // error thrown by closeModal.
  const cancel = () =>
    void trackedCancelMeeting({ conference }, beginCancelling).then(closeModal, logFailure).finally(endCancelling);
  // While the picker is open both keys are left without a handler here, so that a key meant for
  // the picker doesn't close the dialog beneath it. Enter stands for the Done button and rests
  // during a cancellation too, when that button is not shown.
  useKeyboardActions({
    actionsOrchestrator: inputs.actionsOrchestrator,
    options: { priority: inputs.actionsPriority },
    onPressEscapeButton: isAdding ? undefined : closeModal,
    onPressEnterButton: isAdding || isCancelling ? undefined : closeModal,
  });

  return (
    <>
      <Dialog>
        <Modal size="large" height="adaptive" withBackdrop testid={TOUR_TEST_IDS.home.overlays.shareMeeting}>
          <ScheduledHeader timestamp={timestamp} />
          <ModalContent>
            {isCancelling ? (
              <CircularProgressLarge />
            ) : (
              <div className="scheduling__link">
                <ConferenceLinkField {...{ conference, pin, serverUrl }} isOpenConference={openConference} />
                <div>
                  <Button outlined size="medium" color="gray" icon="group_add" onClick={openPicker}>
                    {formatMessage(texts.addParticipants)}
                  </Button>
                </div>
              </div>
            )}
          </ModalContent>
          {!isCancelling && (
            <ModalFooter>
              <ModalActions>
                <ModalActionsItem>
                  <CancelScheduledConferenceButton onClick={cancel} />
                </ModalActionsItem>
                <ModalActionsItem>
                  <Button raised size="medium" onClick={closeModal}>
                    {formatMessage(texts.done)}
                  </Button>
                </ModalActionsItem>
              </ModalActions>
            </ModalFooter>
          )}
        </Modal>
      </Dialog>
      {isAdding && (
        <AddParticipantsToConference
          inputs={inputs}
          conference={conference}
          isCallParticipantsToConference={false}
          closeModal={closePicker}
        />
      )}
    </>
  );
}
