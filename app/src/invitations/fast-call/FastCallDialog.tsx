/*
 * Shows a modal form that has the server call one participant into a conference. The inner
 * component makes a fast call object when it mounts and renders from its observable state, while
 * select, field, footer and keyboard go through its commands. A call that succeeds closes the
 * dialog. One that fails is logged and leaves the form open.
 */
import './FastCallDialog.css';

import {
  CircularProgress,
  Modal,
  ModalContent,
  ModalHeading,
  Select,
  SelectOption,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { Dialog, DialogFooter, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { DialogKeys, FastCallApi } from '../contracts';
import { createFastCall, FAST_CALL_PROTOCOLS } from './createFastCall';
import { FastCallNumberField } from './FastCallNumberField';

export type FastCallDialogProps = DialogKeys & {
  conference: string;
  serverApi: { participantsAPI: FastCallApi };
  /** The call was taken, or the user has given up. */
  onClose: () => void;
};

const logFailure = createDebugLogger('FastCallModal').resolveDebugByMessage('error');

const FastCallModal = observer(function FastCallModal({
  conference,
  serverApi,
  actionsOrchestrator,
  actionsPriority,
  onClose,
}: FastCallDialogProps) {
  const formatMessage = useMessages();
  // Made once per mount: a later change of `conference` or `serverApi` doesn't reach this object.
  const [fastCall] = useState(() => createFastCall(conference, serverApi.participantsAPI));
  // Unmounting also cancels a request under way, because `destroy` does so first.
  useEffect(() => () => fastCall.destroy(), [fastCall]);
  const { state, commands } = fastCall;

  // `onClose` runs only on success. `logFailure` gets the rejections, the one for invalid fields
  // included.
  const submit = () => void commands.submit().then(onClose, logFailure);
  const cancel = () => {
    // Does nothing when no call is under way, so the same handler serves an idle form.
    commands.cancel();
    onClose();
  };
  // Enter has no handler while the number is invalid or a call is under way. Escape keeps its
  // handler, so the user can give up during a call.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: actionsPriority },
    onPressEscapeButton: cancel,
    onPressEnterButton: state.isAvailableFastCall ? submit : undefined,
  });

  return (
    <Modal size="medium" height="adaptive" withBackdrop>
      <ModalHeading centered>
        <span data-testid={TOUR_TEST_IDS.invitations.overlays.fastCallTitle}>
          {formatMessage(texts.addParticipant)}
        </span>
      </ModalHeading>
      <ModalContent>
        <div className="fast-call">
          <Select
            label={formatMessage(texts.protocol)}
            value={state.protocol}
            disabled={state.isRequestedFastCall}
            onChange={commands.setProtocol}
          >
            {FAST_CALL_PROTOCOLS.map((protocol) => (
              <SelectOption key={protocol} value={protocol}>
                {protocol}
              </SelectOption>
            ))}
          </Select>
          <FastCallNumberField fastCall={fastCall} />
        </div>
      </ModalContent>
      <DialogFooter
        disabled={!state.isAvailableFastCall}
        loader={state.isRequestedFastCall && <CircularProgress active size="small" />}
        onCancel={cancel}
        onClick={submit}
      >
        {formatMessage(texts.addParticipant)}
      </DialogFooter>
    </Modal>
  );
});

/** Open for as long as it is mounted, and each time with an empty form. */
export function FastCallDialog(props: FastCallDialogProps) {
  // Since the key is the conference, another conference remounts the modal, which cancels the call
  // into the old one.
  return (
    <Dialog>
      <FastCallModal key={props.conference} {...props} />
    </Dialog>
  );
}
