/*
 * Draws the frame of the share dialog in a portal, with its heading, backdrop and Escape handling;
 * the caller supplies the content.
 */
import { Modal, ModalHeading, Portal, PositioningOverlay, useKeyboardActions } from '@pelora/clients-ui';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { messagesDescriptors as texts } from '@pelora/translations';
import type { ReactNode } from 'react';

import { ACTIONS_PRIORITY, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { ShareSourceTab } from '../panel/model/values';

type Props = {
  actionsOrchestrator: KeyboardActionsOrchestrator;
  tab: ShareSourceTab;
  /** While the sources are listed. */
  sourceCount: number | undefined;
  /**
   * Hiding makes the overlay inactive but does not unmount it, so the state of the children lasts.
   */
  isHidden: boolean;
  onClose: () => void;
  children: ReactNode;
};

export function ShareModal({ actionsOrchestrator, tab, sourceCount, isHidden, onClose, children }: Props) {
  const formatMessage = useMessages();
  // A hidden dialog is still mounted, so its Escape handler has to be withdrawn; otherwise the key
  // would go on closing what nobody sees.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEscapeButton: isHidden ? undefined : onClose,
  });
  // The size key follows what changes the size: "video", "desktop" for the preview, or "desktop:7"
  // for a list of 7 sources. When an eighth source appears the key becomes "desktop:8".
  return (
    <Portal>
      <PositioningOverlay centered withBackdrop active={!isHidden} onClickBackdrop={onClose}>
        <Modal
          withBackdrop
          size={tab === 'video' ? 'large' : 'extraLarge'}
          height="adaptive"
          sizeTransitionKey={sourceCount === undefined ? tab : `desktop:${sourceCount}`}
          testid={TOUR_TEST_IDS.sharing.overlays.sourceSelection}
        >
          <ModalHeading>{formatMessage(texts.screenDemonstration)}</ModalHeading>
          {children}
        </Modal>
      </PositioningOverlay>
    </Portal>
  );
}
