/*
 * Draws the address book's groups below the toggler, and the same list again inside a dialog. One
 * flag joins the two: the panel's list sets it through onOpenModal, and the dialog's list or the
 * Escape key clears it.
 */
import { Modal, ModalHeading, Portal, PositioningOverlay, useKeyboardActions } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { ACTIONS_PRIORITY, useMessages } from '../../shared';
import { TogglerContactsAndGroups } from '../panels/TogglerContactsAndGroups';
import type { WithPorts } from '../ports';
import { block } from './AddressBookTreeBody';
import { GroupsListWithNavigation, GroupsListWithoutNavigation } from './GroupsLists';

/** The tree, and its twin in a large dialog with a state of its own. The twin goes with the panel, for a card say. */
export const AddressBookPanel = observer(function AddressBookPanel({ ports }: WithPorts) {
  const formatMessage = useMessages();
  const [isModalOpen, setIsModalOpen] = useState(false);
  const close = () => setIsModalOpen(false);
  // Escape has a handler only while the dialog is open, at the priority of modals.
  useKeyboardActions({
    actionsOrchestrator: ports.actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEscapeButton: isModalOpen ? close : undefined,
  });
  // One choice serves both places, so they show the same kind of list. When isNestingGroups
  // changes, React sees another component type and mounts both anew, which drops whatever state
  // they held themselves.
  const GroupsList = ports.addressBookStore.isNestingGroups ? GroupsListWithNavigation : GroupsListWithoutNavigation;

  return (
    <div className={block()}>
      <TogglerContactsAndGroups ports={ports} />
      <GroupsList ports={ports} onOpenModal={() => setIsModalOpen(true)} />
      <Portal>
        <PositioningOverlay centered withBackdrop active={isModalOpen}>
          <Modal withBackdrop size="large" height="twoThirdHeight">
            <ModalHeading>{formatMessage(messagesDescriptors.addressBook)}</ModalHeading>
            <div className={block()}>
              <GroupsList ports={ports} onCloseModal={close} />
            </div>
          </Modal>
        </PositioningOverlay>
      </Portal>
    </div>
  );
});
