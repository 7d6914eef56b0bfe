/*
 * Draws a button and, once the connection has a room, a participant picker in a centered overlay.
 * The button sets a local flag that the overlay takes as `active`, and the picker's `onClose`
 * clears it. The picker component itself comes from the caller and gets its room and participants
 * from the stores.
 */
import { Button, Portal, PositioningOverlay } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ComponentType, useState } from 'react';

import type { ParticipantsStore } from '../../participants';
import { useMessages } from '../../shared';
import type { AddParticipantsModalProps } from '../contracts';

export type AddFromContactsButtonProps = {
  /**
   * `getAllParticipants` is handed on without its store, so it must not rely on `this`.
   */
  participantsStore: Pick<ParticipantsStore, 'getAllParticipants' | 'isReadyToInteract'>;
  connectionStateStore: { state: { getRoom(): string | undefined } };
  AddParticipantsModal: ComponentType<AddParticipantsModalProps>;
};

/** Opens the picker for the connection's room. Whoever is picked is called at once. */
export const AddFromContactsButton = observer(function AddFromContactsButton({
  participantsStore,
  connectionStateStore,
  AddParticipantsModal,
}: AddFromContactsButtonProps) {
  const formatMessage = useMessages();
  const [isOpen, setIsOpen] = useState(false);
  // Read while rendering, so the observer follows a change of room. With a room the portal is
  // mounted even while the flag is off.
  const conference = connectionStateStore.state.getRoom();
  return (
    <>
      <Button size="small" color="blue" icon="group_add" onClick={() => setIsOpen(true)}>
        {formatMessage(texts.addFromContacts)}
      </Button>
      {conference && (
        <Portal>
          <PositioningOverlay centered withBackdrop active={isOpen}>
            <AddParticipantsModal
              isCallParticipantsToConference
              conference={conference}
              getParticipants={participantsStore.getAllParticipants}
              hasSynced={() => participantsStore.isReadyToInteract}
              onClose={() => setIsOpen(false)}
            />
          </PositioningOverlay>
        </Portal>
      )}
    </>
  );
});
