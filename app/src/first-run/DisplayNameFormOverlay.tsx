import { observer } from 'mobx-react-lite';

import { Modal, Portal, PositioningOverlay } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';

import { useMessages } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';
import { DisplayNameForm, type DisplayNameFormProps } from './DisplayNameForm';

type DisplayNameFormOverlayProps = Omit<DisplayNameFormProps, 'confirmButtonTitle'> & { hasShown: () => boolean };

/** Asks for a name when a call link is opened before the user has given one. */
export const DisplayNameFormOverlay = observer(function DisplayNameFormOverlay({
  hasShown,
  ...form
}: DisplayNameFormOverlayProps) {
  const formatMessage = useMessages();
  return (
    <Portal>
      <PositioningOverlay centered withBackdrop active={hasShown()}>
        <Modal withBackdrop testid={TOUR_TEST_IDS.firstRun.overlays.displayNameBeforeCall}>
          <DisplayNameForm {...form} confirmButtonTitle={formatMessage(messagesDescriptors.call)} />
        </Modal>
      </PositioningOverlay>
    </Portal>
  );
});
