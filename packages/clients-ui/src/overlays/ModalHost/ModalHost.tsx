import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';

import { Portal } from '../../menus/Portal/Portal';
import { PositioningOverlay } from '../PositioningOverlay/PositioningOverlay';

export type ModalHostProps = {
  Modal: ComponentType;
  /** Read from a store, which the host follows. */
  hasModalShown: () => boolean;
};

/** Shows the dialog of a screen while a store says so. */
export const ModalHost = observer(function ModalHost({ Modal, hasModalShown }: ModalHostProps) {
  return (
    <Portal>
      <PositioningOverlay centered withBackdrop active={hasModalShown()}>
        <Modal />
      </PositioningOverlay>
    </Portal>
  );
});
