/*
 * Joins the settings dialog of a conference with the picker that adds people to it. The button
 * sits in the participants' part of the dialog, but the flag it sets is kept here, as the picker
 * is mounted beside the dialog and the dialog has to know that it is covered.
 */
import { useBoolean } from '@pelora/clients-ui';

import { ConferenceSettingsModalWithParticipants } from '../../conference-settings';
import type { ConferenceEntry, FormDialogProps, WithInputs } from '../contracts';
import { AddParticipantsToConference } from './AddParticipantsToConference';
import { ConferenceParticipantsForModerator } from './ConferenceParticipantsForModerator';

type Props = WithInputs & FormDialogProps & { conferenceData: ConferenceEntry };

/** The settings of a listed conference on a server that has no conference editor. */
export function ListedConferenceSettingsModal({ inputs, conferenceData, ...dialog }: Props) {
  // Only null counts as having no schedules; an empty list would still pass for a scheduled
  // conference.
  const { number, active, schedules } = conferenceData;
  // Hiding the dialog unmounts the picker but leaves the flag, so the picker is mounted anew when
  // the dialog is shown again.
  const [isAdding, openPicker, closePicker] = useBoolean();
  return (
    <>
      <ConferenceSettingsModalWithParticipants
        {...dialog}
        conference={number}
        isSchedules={schedules !== null}
        isCovered={isAdding}
        serverApi={inputs.serverApi}
        notificator={inputs.notificator}
        actionsOrchestrator={inputs.actionsOrchestrator}
        actionsPriority={inputs.actionsPriority}
        participantsForModerator={
          <ConferenceParticipantsForModerator inputs={inputs} conference={number} onClickAddFromContacts={openPicker} />
        }
      />
      {isAdding && !dialog.isHidden && (
        <AddParticipantsToConference
          inputs={inputs}
          conference={number}
          isCallParticipantsToConference={active}
          closeModal={closePicker}
        />
      )}
    </>
  );
}
