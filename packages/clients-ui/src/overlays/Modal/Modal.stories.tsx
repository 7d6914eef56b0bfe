/*
 * Shows the dialog frame with its parts: a small dialog, one whose content scrolls, one with a
 * second footer, and the deprecated frame. Nothing here opens or closes, so the frames stand alone
 * without an overlay.
 */
import { noop } from '@pelora/utils';

import { Button } from '../../buttons/Button/Button';
import { Text } from '../../text/Text/Text';
import { ModalContentDEPRECATED, ModalDeprecated, ModalDeprecatedHeader } from '../ModalDeprecated/ModalDeprecated';
import { Modal } from './Modal';
import { ModalLayout } from './ModalLayout';
import {
  ModalActions,
  ModalActionsItem,
  ModalContent,
  ModalFooter,
  ModalHeader,
  ModalHeading,
  ModalSecondaryFooter,
} from './modalParts';

/**
 * Shared by three of the stories. Only the first item asks for the left side; the others give no
 * direction.
 */
const actions = (
  <ModalFooter>
    <ModalActions>
      <ModalActionsItem direction="left">
        <Button unelevated color="red">
          Delete
        </Button>
      </ModalActionsItem>
      <ModalActionsItem>
        <Button>Cancel</Button>
      </ModalActionsItem>
      <ModalActionsItem>
        <Button raised>Save</Button>
      </ModalActionsItem>
    </ModalActions>
  </ModalFooter>
);

/**
 * `onClose` does nothing, but `ModalHeading` draws its close button only when it gets one.
 */
export const Small = () => (
  <Modal withBackdrop>
    <ModalHeading onClose={noop} closeTitle="Close">
      Leave the conference?
    </ModalHeading>
    <ModalContent>
      <Text>The others can go on without you.</Text>
    </ModalContent>
    {actions}
  </Modal>
);

/**
 * `ModalLayout` wraps its children in a scrolling `ModalContent` itself, so the buttons go in
 * directly.
 */
export const WithScrollingContent = () => (
  <Modal withBackdrop size="medium" height="thirdHeight">
    <ModalLayout header={<ModalHeader centered>Camera settings</ModalHeader>} footer={actions}>
      <div style={{ display: 'grid', gap: 8 }}>
        {['Sharpness', 'Saturation', 'Brightness', 'Contrast', 'Colour', 'Zoom', 'Focus'].map((name) => (
          <Button key={name}>{name}</Button>
        ))}
      </div>
    </ModalLayout>
  </Modal>
);

export const WithSecondFooter = () => (
  <Modal size="auto">
    <ModalContent>A dialog without a header</ModalContent>
    {actions}
    <ModalSecondaryFooter>Changes are seen by everybody</ModalSecondaryFooter>
  </Modal>
);

/**
 * `withClose` alone brings the button here; without `onCloseClick` a press has no effect.
 */
export const Deprecated = () => (
  <ModalDeprecated rounded>
    <ModalDeprecatedHeader withClose closeTitle="Close">
      End the call
    </ModalDeprecatedHeader>
    <ModalContentDEPRECATED>For you, or for everybody?</ModalContentDEPRECATED>
  </ModalDeprecated>
);
