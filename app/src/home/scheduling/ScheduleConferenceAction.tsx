/*
 * Offers the button that schedules a conference and runs the two dialogs behind it. The form opens
 * first; once it reports a created conference, it gives way to the dialog with the result. A
 * failure ends the sequence with a notification.
 */
import { ButtonInfo, useBoolean } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { useState } from 'react';

import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { WithInputs } from '../contracts';
import { ConferenceScheduledModal, SchedulingConferenceModal } from '../lateDialogs';
import { useCloseWhenCovered } from '../useCloseWhenCovered';
import type { ScheduledConference } from './SchedulingConferenceModal';

/** For a server that has no conference editor. */
export function ScheduleConferenceAction({ inputs, serverUrl }: WithInputs & { serverUrl: string }) {
  const formatMessage = useMessages();
  const [isOpen, open, close] = useBoolean();
  // Doubles as the open flag of the second dialog: it is shown for as long as there is a
  // conference here.
  const [scheduled, setScheduled] = useState<ScheduledConference>();
  // Clears both steps, since either dialog may be the open one.
  useCloseWhenCovered(inputs, () => {
    close();
    setScheduled(undefined);
  });

  const onCreated = (created: ScheduledConference) => {
    close();
    setScheduled(created);
  };
  // The form is closed as well, so a new try starts with empty fields.
  const onError = () => {
    void inputs.notificator.conferences.errors.failedToScheduleMeeting.show();
    close();
  };

  return (
    <>
      <ButtonInfo
        icon="event"
        secondaryText={formatMessage(texts.scheduleConferenceInfo)}
        testid={TOUR_TEST_IDS.home.scheduleMeetingButton}
        onClick={open}
      >
        {formatMessage(texts.scheduleConference)}
      </ButtonInfo>
      {isOpen && (
        <SchedulingConferenceModal inputs={inputs} onCreated={onCreated} onError={onError} onClickClose={close} />
      )}
      {scheduled && (
        <ConferenceScheduledModal {...{ inputs, serverUrl, scheduled }} closeModal={() => setScheduled(undefined)} />
      )}
    </>
  );
}
