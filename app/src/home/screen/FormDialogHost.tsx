import { observer } from 'mobx-react-lite';
import { useCallback } from 'react';

import type { WithInputs } from '../contracts';
import { ListedConferenceSettingsModal } from '../lateDialogs';
import type { FormDialog, FormDialogs } from './FormDialogs';

type Props = WithInputs & { dialogs: FormDialogs };

function ShownDialog({ inputs, dialogs, dialog }: Props & { dialog: FormDialog }) {
  const number = dialog.kind === 'create' ? '' : dialog.conference.number;
  const getConferenceNumber = useCallback(() => number, [number]);
  const onClose = useCallback(() => dialogs.close(dialog), [dialogs, dialog]);
  const form = { onClose, onChangeUnsaved: dialogs.setUnsaved };

  if (dialog.kind === 'create') return <inputs.CreateConferenceFormModal {...form} />;
  if (dialog.kind === 'editor')
    return <inputs.EditConferenceFormWithScheduleModal {...form} getConferenceNumber={getConferenceNumber} />;
  return <ListedConferenceSettingsModal {...form} inputs={inputs} conferenceData={dialog.conference} />;
}

export const FormDialogHost = observer(function FormDialogHost(props: Props) {
  const { shown, selectedConference } = props.dialogs;
  return shown ? <ShownDialog key={selectedConference?.number} {...props} dialog={shown} /> : null;
});
