/*
 * Shows the subject, number and state of one conference in a modal dialog, with a way to call it
 * while it runs. All of it comes from the entry in the props: nothing is requested or kept here.
 * Buttons and keys end in the same two callbacks, and calling doesn't close the dialog by itself,
 * so that is up to whoever mounts it.
 */
import './details.css';

import {
  Button,
  Modal,
  ModalActions,
  ModalActionsItem,
  ModalContent,
  ModalFooter,
  ModalHeading,
  useKeyboardActions,
  useLocale,
} from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';

import type { DialogKeys } from '../../invitations';
import { Dialog, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { ConferenceEntry } from '../contracts';

type Props = DialogKeys & { conferenceData: ConferenceEntry; onClickCall: () => void; onClose: () => void };

/**
 * HTML lets a div group a term with its description inside a dl, so the pair can be laid out as
 * one row.
 */
function Row({ label, value }: { label: string; value: string }) {
  return (
    <div className="conference-information__row">
      <dt>{label}</dt>
      <dd>{value}</dd>
    </div>
  );
}

export function ConferenceInformationModal({
  conferenceData: { number, description, active, temporary, shutdown, stopTime },
  actionsOrchestrator,
  actionsPriority,
  onClickCall,
  onClose,
}: Props) {
  const formatMessage = useMessages();
  const locale = useLocale();
  // Enter is bound under the same condition as the "Connect" button below, so the keyboard can't
  // call a stopped conference. Change both together.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: actionsPriority },
    onPressEscapeButton: onClose,
    onPressEnterButton: active ? onClickCall : undefined,
  });

  // The row with the stop time needs a running conference, a stopTime other than null or 0, and
  // either temporary or shutdown. A permanent conference without shutdown gets no such row even if
  // stopTime is set. The time is written for the interface's locale, in the time zone of the
  // user's system.
  return (
    <Dialog>
      <Modal size="small" height="adaptive" withBackdrop testid={TOUR_TEST_IDS.home.overlays.meetingInformation}>
        <ModalHeading centered>{formatMessage(texts.conferenceInformation)}</ModalHeading>
        <ModalContent withScroll>
          <dl className="conference-information">
            <Row label={formatMessage(texts.subject)} value={description} />
            <Row label={formatMessage(texts.conferenceNumber)} value={number} />
            <Row label={formatMessage(texts.status)} value={formatMessage(active ? texts.launched : texts.stopped)} />
            {active && stopTime && (temporary || shutdown) ? (
              <Row label={formatMessage(texts.stopTime)} value={new Date(stopTime).toLocaleString(locale)} />
            ) : null}
          </dl>
        </ModalContent>
        <ModalFooter>
          <ModalActions>
            <ModalActionsItem>
              <Button size="medium" onClick={onClose}>
                {formatMessage(texts.close)}
              </Button>
            </ModalActionsItem>
            {active && (
              <ModalActionsItem>
                <Button raised size="medium" onClick={onClickCall}>
                  {formatMessage(texts.connect)}
                </Button>
              </ModalActionsItem>
            )}
          </ModalActions>
        </ModalFooter>
      </Modal>
    </Dialog>
  );
}
