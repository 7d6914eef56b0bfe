/*
 * Asks for a start and a duration and creates a scheduled conference from them. The footer button
 * and the Enter key both run the same function, which reports through onCreated or onError. The
 * modal doesn't close itself after a request: the parent has to remove it in both callbacks.
 */
import './scheduling.css';

import { Loader, Modal, ModalContent, ModalHeading, useKeyboardActions } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { useState } from 'react';

import type { Pin } from '../../invitations';
import { Dialog, DialogFooter, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { WithInputs } from '../contracts';

/**
 * What the result dialog needs: number, pin and openConference come from the server's answer, the
 * timestamp from the user's own choice.
 */
export type ScheduledConference = { number: string; pin: Pin; openConference: boolean; timestamp: number };

type Props = WithInputs & {
  onCreated: (scheduled: ScheduledConference) => void;
  onError: () => void;
  onClickClose: () => void;
};

export function SchedulingConferenceModal({ inputs, onCreated, onError, onClickClose }: Props) {
  const formatMessage = useMessages();
  const [timestamp, setTimestamp] = useState<number>();
  const [duration, setDuration] = useState('1');
  // Never set back to false, as both outcomes are expected to unmount the modal. A parent that
  // kept it mounted would leave the form locked.
  const [isScheduling, setIsScheduling] = useState(false);

  const schedule = async () => {
    // Enter isn't held back by the disabled button, so a second request is stopped here. Comparing
    // with undefined, not testing for truth, keeps 0 a valid timestamp.
    if (timestamp === undefined || isScheduling) return;
    setIsScheduling(true);
    try {
      // No participants are sent; they can be added later from the result dialog.
      const { conference } = await inputs.createScheduledTemporaryConference({ timestamp, duration, participants: [] });
      const { pin, openConference } = conference.settings;
      onCreated({ number: conference.number, pin, openConference, timestamp });
    } catch {
      onError();
    }
  };
  useKeyboardActions({
    actionsOrchestrator: inputs.actionsOrchestrator,
    options: { priority: inputs.actionsPriority },
    // Escape follows the Cancel button, which is disabled while the request runs.
    onPressEscapeButton: () => !isScheduling && onClickClose(),
    onPressEnterButton: () => void schedule(),
  });

  return (
    <Dialog>
      <Modal size="medium" height="adaptive" withBackdrop testid={TOUR_TEST_IDS.home.overlays.scheduling}>
        <ModalHeading centered>{formatMessage(texts.schedulingConference)}</ModalHeading>
        <ModalContent>
          <div className="scheduling__start">
            <inputs.DateTimePickers timestamp={timestamp} setTimestamp={setTimestamp} />
          </div>
          <div className="scheduling__duration">
            <inputs.DurationList duration={duration} setDuration={setDuration} />
            <Loader align="bottom" active={isScheduling} />
          </div>
        </ModalContent>
        <DialogFooter
          isCancelDisabled={isScheduling}
          disabled={isScheduling}
          onCancel={onClickClose}
          onClick={() => void schedule()}
        >
          {formatMessage(texts.scheduleConference)}
        </DialogFooter>
      </Modal>
    </Dialog>
  );
}
