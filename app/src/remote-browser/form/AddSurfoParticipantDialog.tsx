/*
 * Shows the form for adding a participant in a topmost dialog. The inner modal makes a store over
 * the server and core adapters, reads it through the presenter, and switches between spinner,
 * failure text and fields by the state of the store. Escape, the backdrop, the cancel button and
 * the close button in the heading all end in onClose.
 */
import '../remoteBrowser.css';

import {
  CircularProgress,
  ContentStateSwitch,
  Modal,
  ModalHeading,
  ModalLayout,
  useFormatMessage,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { Dialog, DialogFooter } from '../../shared';
import type { RemoteBrowserSources } from '../contracts';
import { LoadFailure, Loading } from '../Placeholder';
import { AddSurfoParticipantCoreApi, AddSurfoParticipantServerApi } from './adapters';
import { SurfoParticipantFormFields } from './SurfoParticipantFormFields';
import { SurfoParticipantFormPresenter } from './SurfoParticipantFormPresenter';
import { createSurfoParticipantFormStore } from './SurfoParticipantFormStore';

type Props = RemoteBrowserSources & { onClose: () => void };

const SurfoParticipantFormModal = observer(function SurfoParticipantFormModal(props: Props) {
  const formatMessage = useFormatMessage();
  // The initialiser runs once per mount, so typed values survive re-renders. The adapters
  // therefore keep the props of the first render: a later onClose or getConference would not reach
  // them.
  const [store] = useState(() =>
    createSurfoParticipantFormStore({
      serverApi: new AddSurfoParticipantServerApi(props),
      coreApi: new AddSurfoParticipantCoreApi(props),
    }),
  );
  const view = usePropsView(SurfoParticipantFormPresenter, { store });
  const { add, cancel } = view.actions;

  const header = (
    <ModalHeading closeTitle={formatMessage(texts.close)} onClose={cancel.onClick}>
      {formatMessage(texts.addSurfoParticipantTitle)}
    </ModalHeading>
  );
  // Both checks are called here, inside the observer, so the button and its spinner follow the
  // form without the store pushing anything.
  const footer = (
    <DialogFooter
      rounded
      disabled={add.hasDisabled()}
      loader={view.hasSaveInProgress() && <CircularProgress active size="small" />}
      onCancel={cancel.onClick}
      onClick={() => add.onClick()}
    >
      {formatMessage(texts.add)}
    </DialogFooter>
  );
  // The two state checks go in as functions, not as results. The fields element is created even
  // before the options have loaded, when its lists are still empty.
  return (
    <Modal withBackdrop size="medium" height="adaptive">
      <ModalLayout header={header} footer={footer}>
        <ContentStateSwitch
          hasLoader={view.hasInitialLoader}
          hasError={view.hasSyncError}
          loader={<Loading />}
          error={<LoadFailure />}
          content={<SurfoParticipantFormFields fields={view.fields} />}
        />
      </ModalLayout>
    </Modal>
  );
});

export function AddSurfoParticipantDialog(props: Props) {
  const { actionsOrchestrator, onClose } = props;
  useKeyboardActions({ actionsOrchestrator, onPressEscapeButton: onClose });
  return (
    <Dialog zIndexHighest onClickBackdrop={onClose}>
      <SurfoParticipantFormModal {...props} />
    </Dialog>
  );
}
