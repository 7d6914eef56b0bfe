/*
 * Shows at most one dialog of the call switch, chosen by the source that the store currently puts
 * forward. An incoming call gets its own modal, and the other sources share the one that asks
 * about ending the conference.
 */
import type { KeyboardActionsOptions } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import { Dialog } from '../../shared';
import type { CallSwitchConfirmation } from '../store/createCallSwitchStore';
import { IncomingCallModal } from './IncomingCallModal';
import { StopConferenceModal } from './StopConferenceModal';

export type CallSwitchModalsProps = {
  store: CallSwitchConfirmation;
  actionsOrchestrator: KeyboardActionsOptions['actionsOrchestrator'];
};

/** A modal takes its keys only once it is drawn: nobody answers what can't be read yet. */
export const CallSwitchModals = observer(function CallSwitchModals(props: CallSwitchModalsProps) {
  // Read during rendering, so that the observer draws again when the store changes the source.
  const source = props.store.state.getModalSource();
  if (!source) return null;
  return (
    <Dialog zIndexHighest>
      {source.type === 'INCOMING_CALL' ? (
        <IncomingCallModal {...props} call={source.data} />
      ) : (
        <StopConferenceModal {...props} source={source} />
      )}
    </Dialog>
  );
});
