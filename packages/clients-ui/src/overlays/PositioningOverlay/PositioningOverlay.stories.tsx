/*
 * Shows an open overlay with a dialog inside a box of fixed size. It stands there without a
 * `Portal`, which would take it out of the box and its transform.
 */
import { Modal } from '../Modal/Modal';
import { ModalContent, ModalHeading } from '../Modal/modalParts';
import { PositioningOverlay, type PositioningOverlayProps } from './PositioningOverlay';

/** The transform makes the box the window of the overlay in it. */
const Example = (props: PositioningOverlayProps) => (
  <div style={{ width: 640, height: 240, transform: 'translate(0)' }}>
    <PositioningOverlay active centered withBackdrop {...props}>
      <Modal withBackdrop>
        <ModalHeading>Welcome</ModalHeading>
        <ModalContent>Everything is ready for your first call.</ModalContent>
      </Modal>
    </PositioningOverlay>
  </div>
);

export const Centered = () => <Example />;
