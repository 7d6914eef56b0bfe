/*
 * Draws the form for one participant's caption and connects it to the server and to the error
 * notice. The outer component handles Escape and clicks on the backdrop; the inner one creates a
 * form store from its first props and reads it through the presenter. Saving runs from the footer
 * button through the store to the request: success ends in onClose, while a failure shows the
 * notice and leaves the dialog open.
 */
import {
  CircularProgress,
  Field,
  Modal,
  ModalHeading,
  ModalLayout,
  useFormatMessage,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { isAbortedOrCanceled } from '@pelora/fetch-json';
import { usePropsView } from '@pelora/framework';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { noop } from '@pelora/utils';
import type { ServerApi } from '@pelora/vcs-api';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';

import { describeRefusal, Dialog, DialogFooter } from '../../shared';
import type { ParticipantsNotificator } from '../polling/errors';
import { CAPTION_MAX_LENGTH, createParticipantCaptionFormStore } from './createParticipantCaptionFormStore';
import { EditParticipantCaptionPresenter } from './EditParticipantCaptionPresenter';
import type { CaptionFormTarget } from './subscribeCaptionFormTarget';

export type CaptionDialogPorts = {
  participantsAPI: Pick<ServerApi['participantsAPI'], 'requestSetParticipantWatermark'>;
  notificator: ParticipantsNotificator;
  actionsOrchestrator: KeyboardActionsOrchestrator;
};
export type ParticipantCaptionDialogProps = CaptionDialogPorts & { target: CaptionFormTarget; onClose: () => void };

/**
 * Adapts the target and the ports to what the form store expects, so the store knows neither
 * conference nor participant. Showing and hiding both act on the same notice, so a new failure
 * takes the place of the last.
 */
function createStore({ target, participantsAPI, notificator, onClose }: ParticipantCaptionDialogProps) {
  const { serverUrl, conference, participant, initialCaption } = target;
  const notice = notificator.participants.errors.participantsSomethingWentWrong;
  return createParticipantCaptionFormStore({
    initialCaption,
    serverApi: {
      // The form's caption travels under the name watermark; this is the one place where the two
      // names meet on the way out.
      setData: ({ caption: watermark }) =>
        participantsAPI.requestSetParticipantWatermark({ serverUrl, conference, participant, data: { watermark } }),
      hasAbortedError: isAbortedOrCanceled,
    },
    coreApi: {
      onClose,
      showSuccessSavingForm: noop,
      // The void operator drops the results of hide and show, so nothing here waits for the
      // notice.
      hideAllNotifications: () => void notice.hide(),
      showFailedToSaveFormError: (error) => void notice.show({ message: describeRefusal(error) }),
    },
  });
}

const EditParticipantCaptionModal = observer(function EditParticipantCaptionModal(
  props: ParticipantCaptionDialogProps,
) {
  const formatMessage = useFormatMessage();
  // The initializer runs once per mount, so later props, a new target included, don't reach the
  // store. Editing somebody else's caption needs a new mount, which the host forces with a key.
  const [store] = useState(() => createStore(props));
  const { caption, save, cancel, hasSaveInProgress } = usePropsView(EditParticipantCaptionPresenter, { store });
  const inputRef = useRef<HTMLInputElement>(null);
  // Puts the cursor in the field once, after the first render; with an empty dependency list,
  // later renders don't pull the focus back while the user is elsewhere in the dialog.
  useEffect(() => inputRef.current?.focus(), []);
  const label = formatMessage(texts.participantCaption);
  // Undefined while the caption is valid, which clears both the invalid mark and the helper text
  // below. Otherwise it is a text descriptor, formatted with 130 as its value.
  const error = caption.getError();

  const header = (
    <ModalHeading closeTitle={formatMessage(texts.close)} onClose={cancel}>
      {formatMessage(texts.editParticipantCaption)}
    </ModalHeading>
  );
  const footer = (
    <DialogFooter
      rounded
      disabled={save.hasDisabled()}
      loader={hasSaveInProgress() && <CircularProgress active size="small" />}
      onCancel={cancel}
      onClick={() => save.onClick()}
    >
      {formatMessage(texts.save)}
    </DialogFooter>
  );
  return (
    <Modal withBackdrop size="medium" height="adaptive">
      <ModalLayout header={header} footer={footer}>
        <Field
          required
          label={label}
          placeholder={label}
          value={caption.getValue()}
          disabled={caption.hasDisabled()}
          invalid={error !== undefined}
          helperText={error && formatMessage(error, { value: CAPTION_MAX_LENGTH })}
          persistentHelperText
          validationMsgHelperText
          refProp={inputRef}
          onChange={caption.onChange}
        />
      </ModalLayout>
    </Modal>
  );
});

export function ParticipantCaptionDialog(props: ParticipantCaptionDialogProps) {
  const { actionsOrchestrator, onClose } = props;
  // Escape and the backdrop call onClose directly, past the form store, so they work during a save
  // too.
  useKeyboardActions({ actionsOrchestrator, onPressEscapeButton: onClose });
  return (
    <Dialog zIndexHighest onClickBackdrop={onClose}>
      <EditParticipantCaptionModal {...props} />
    </Dialog>
  );
}
