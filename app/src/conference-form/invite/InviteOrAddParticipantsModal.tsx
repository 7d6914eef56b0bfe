/*
 * Shows the invite-or-add dialog while its store says so, and renders nothing otherwise. The store
 * opens itself by watching `coreApi`. The close button and the Escape key both go through the
 * store's `hideModal`.
 */
import { Button, Modal, ModalContent, ModalFooter, ModalHeading, useKeyboardActions } from '@pelora/clients-ui';
import { PropsViewBuilder, usePropsView } from '@pelora/framework';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useMemo } from 'react';

import type { InviteOrAddParticipantsPort } from '../../invitations';
import { ACTIONS_PRIORITY, Dialog, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { ActionsOrchestrator } from '../contracts';
import { createInviteOrAddStore } from './createInviteOrAddStore';

type Props = { coreApi: InviteOrAddParticipantsPort; actionsOrchestrator: ActionsOrchestrator; children: ReactNode };

/**
 * Turns the store's state around for the view: `hasNoContent` is true while the modal is hidden.
 * It stays a function, so the observer tracks the value where it is called.
 */
class InviteOrAddParticipantsPresenter extends PropsViewBuilder<ReturnType<typeof createInviteOrAddStore>> {
  createPropsView() {
    const { hasShownModal, hideModal } = this.store.state;
    return { hasNoContent: () => !hasShownModal(), onClickClose: hideModal };
  }
}

export const InviteOrAddParticipantsModal = observer(function InviteOrAddParticipantsModal({
  coreApi,
  actionsOrchestrator,
  children,
}: Props) {
  const formatMessage = useMessages();
  // One store for each `coreApi`. Making it anew on every render would forget that the user had
  // closed the modal.
  const store = useMemo(() => createInviteOrAddStore(coreApi), [coreApi]);
  const { hasNoContent, onClickClose } = usePropsView(InviteOrAddParticipantsPresenter, { store });
  // Hooks must run on each render, so this stands before the early return. While the modal is
  // hidden, no Escape handler is given.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEscapeButton: hasNoContent() ? undefined : onClickClose,
  });
  if (hasNoContent()) return null;
  return (
    <Dialog>
      <div className="invite-or-add">
        <Modal
          withBackdrop
          size="medium"
          height="thirdHeight"
          testid={TOUR_TEST_IDS.invitations.overlays.inviteOrAddParticipants}
        >
          <ModalHeading centered>{formatMessage(texts.inviteOrAddParticipants)}</ModalHeading>
          <ModalContent withScroll>{children}</ModalContent>
          <ModalFooter>
            <div className="invite-or-add__close">
              <Button size="medium" onClick={onClickClose}>
                {formatMessage(texts.close)}
              </Button>
            </div>
          </ModalFooter>
        </Modal>
      </div>
    </Dialog>
  );
});
