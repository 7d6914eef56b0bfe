/*
 * Shows a picture in a modal, where the user moves and zooms it behind a 16:9 frame, and gives the
 * chosen area to the caller. Position and zoom are kept here and fed back into the cropper, which
 * shares its zoom with the slider. Until the cropper has reported an area, Save is disabled and
 * Enter confirms nothing. The dialog doesn't close itself: the caller has to take it away after
 * onConfirm or onCancel.
 */
import 'react-easy-crop/react-easy-crop.css';
import './AvatarCropDialog.css';

import {
  Button,
  Modal,
  ModalActions,
  ModalActionsItem,
  ModalFooter,
  ModalHeading,
  ModalLayout,
  Portal,
  PositioningOverlay,
  Slider,
  useFormatMessage,
  useKeyboardActions,
} from '@pelora/clients-ui';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { useState } from 'react';
import Cropper from 'react-easy-crop';

import type { CropArea } from '../../media-devices';
import { ACTIONS_PRIORITY } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';

type AvatarCropDialogProps = {
  /** The address of the picture. */
  source: string;
  actionsOrchestrator: KeyboardActionsOrchestrator;
  /**
   * Gets pixels of the picture, not percentages, and isn't called while there is no area.
   */
  onConfirm: (area: CropArea) => void;
  onCancel: () => void;
};

/**
 * The least zoom is also the starting one. Slider and cropper take the same limits, so neither can
 * set a zoom that the other doesn't allow.
 */
const MIN_ZOOM = 1;
const MAX_ZOOM = 3;

export function AvatarCropDialog({ source, actionsOrchestrator, onConfirm, onCancel }: AvatarCropDialogProps) {
  const formatMessage = useFormatMessage();
  // The cropper measures itself once, and would do so while the opening dialog is still scaled.
  const [isOpened, setIsOpened] = useState(false);
  // This is how far the picture has been moved on the screen, not the area to cut out.
  const [position, setPosition] = useState({ x: 0, y: 0 });
  const [zoom, setZoom] = useState(MIN_ZOOM);
  // Undefined until the cropper first reports. For a picture of 1920 by 1440 the area is 1920 by
  // 1080 at zoom 1, and 960 by 540 at zoom 2.
  const [area, setArea] = useState<CropArea>();

  // The disabled button guards only the click; Enter comes here directly, so the area has to be
  // checked again.
  const confirm = () => area && onConfirm(area);
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEnterButton: (event) => {
      // The focus returns to the file chooser within this press, which would open it again.
      event.preventDefault();
      confirm();
    },
    onPressEscapeButton: () => onCancel(),
  });

  // Names both the dialog, in its heading, and the group that holds the cropper.
  const title = formatMessage(texts.avatarCropTitle);
  const footer = (
    <ModalFooter>
      <ModalActions>
        <ModalActionsItem>
          <Button rounded size="medium" onClick={() => onCancel()}>
            {formatMessage(texts.cancellation)}
          </Button>
        </ModalActionsItem>
        <ModalActionsItem>
          <Button raised rounded size="medium" disabled={!area} onClick={confirm}>
            {formatMessage(texts.save)}
          </Button>
        </ModalActionsItem>
      </ModalActions>
    </ModalFooter>
  );
  return (
    <Portal>
      <PositioningOverlay active centered withBackdrop onShown={() => setIsOpened(true)}>
        <Modal withBackdrop size="large" height="adaptive" testid={TOUR_TEST_IDS.userProfile.overlays.avatarCropper}>
          <ModalLayout header={<ModalHeading centered>{title}</ModalHeading>} footer={footer}>
            <div className="avatar-crop__area">
              {isOpened && (
                <Cropper
                  disableAutomaticStylesInjection
                  image={source}
                  aspect={16 / 9}
                  crop={position}
                  zoom={zoom}
                  minZoom={MIN_ZOOM}
                  maxZoom={MAX_ZOOM}
                  keyboardStep={8}
                  cropperProps={{ role: 'group', 'aria-label': title }}
                  onCropChange={setPosition}
                  onZoomChange={setZoom}
                  onCropComplete={(_percentages, pixels) => setArea(pixels)}
                />
              )}
            </div>
            <div className="avatar-crop__zoom">
              <Slider
                title={formatMessage(texts.zoom)}
                min={MIN_ZOOM}
                max={MAX_ZOOM}
                step={0.1}
                value={zoom}
                onChange={setZoom}
              />
            </div>
          </ModalLayout>
        </Modal>
      </PositioningOverlay>
    </Portal>
  );
}
