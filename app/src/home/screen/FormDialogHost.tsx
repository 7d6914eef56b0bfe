import { observer } from 'mobx-react-lite';
import { useCallback, useEffect } from 'react';

import type { WithInputs } from '../contracts';
import { ListedConferenceSettingsModal } from '../lateDialogs';
import { useCloseWhenCovered } from '../useCloseWhenCovered';
import type { FormDialog, FormDialogs } from './FormDialogs';

type Props = WithInputs & { dialogs: FormDialogs };

const ShownDialog = observer(function ShownDialog({ inputs, dialogs, dialog }: Props & { dialog: FormDialog }) {
  const number = dialog.kind === 'create' ? '' : dialog.conference.number;
  const getConferenceNumber = useCallback(() => number, [number]);
  const onClose = useCallback(() => dialogs.close(dialog), [dialogs, dialog]);
  const form = { onClose, isHidden: inputs.hasCovered(), onChangeUnsaved: dialogs.setUnsaved };

  if (dialog.kind === 'create') return <inputs.CreateConferenceFormModal {...form} onCreated={dialogs.setCreated} />;
  if (dialog.kind === 'editor')
    return <inputs.EditConferenceFormWithScheduleModal {...form} getConferenceNumber={getConferenceNumber} />;
  return <ListedConferenceSettingsModal {...form} inputs={inputs} conferenceData={dialog.conference} />;
});

/**
 * Stands beside the home screen, which leaves the page during a call: a form with unsaved text comes back after the call.
 * Once the user is signed out it is mounted no more, and no form waits for the next one.
 */
export const FormDialogHost = observer(function FormDialogHost(props: Props) {
  const { dialogs, inputs } = props;
  const { shown, selectedConference } = dialogs;
  useCloseWhenCovered(inputs, () => dialogs.closeUnlessUnsaved());
  useEffect(() => () => dialogs.show(undefined), [dialogs]);
  return shown ? <ShownDialog key={selectedConference?.number} {...props} dialog={shown} /> : null;
});
