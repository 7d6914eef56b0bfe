/*
 * Shows a button that opens a dialog with a preview and the controls of one camera. The button
 * component creates the store for its track and a view over it; the dialog reads that view and
 * calls its handlers, with no state of its own. Closing has two steps: `onClose` makes the dialog
 * inactive, and the overlay's `onHidden` then releases the camera track. The picture can thus stay
 * until the overlay has gone.
 */
import './cameraControls.css';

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
  Text,
  useFormatMessage,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { ACTIONS_PRIORITY, VideoSelfView } from '../../shared';
import type { WithKeyboard } from '../contracts';
import { ColorPaletteControls, type ControlsProps, PositionControls } from './controlGroups';
import { createExtendedVideoSettingsCoreApi } from './ExtendedVideoSettingsCoreApi';
import { ExtendedVideoSettingsPresenter } from './ExtendedVideoSettingsPresenter';
import { createExtendedVideoSettingsStore } from './ExtendedVideoSettingsStore';

/**
 * The footer follows the track: with one it offers a reset and a raised "done", without one only a
 * plain "cancellation". A failed request puts an error with a retry button in the place of the
 * picture. The control groups below depend on what the camera offers and not on the state of the
 * request.
 */
const ExtendedVideoSettingsModal = observer(function ExtendedVideoSettingsModal(props: ControlsProps) {
  const formatMessage = useFormatMessage();
  const { view, isActiveMirrorViewMode } = props;
  const videoTrack = view.getPreview();
  const header = <ModalHeading centered>{formatMessage(texts.extendedSettings)}</ModalHeading>;
  const footer = (
    <ModalFooter>
      <ModalActions>
        {videoTrack && (
          <ModalActionsItem>
            <Button disabled={!view.canReset()} onClick={view.onReset}>
              {formatMessage(texts.reset)}
            </Button>
          </ModalActionsItem>
        )}
        <ModalActionsItem>
          <Button raised={videoTrack !== undefined} onClick={view.onClose}>
            {formatMessage(videoTrack ? texts.done : texts.cancellation)}
          </Button>
        </ModalActionsItem>
      </ModalActions>
    </ModalFooter>
  );
  return (
    <Modal withBackdrop size="large">
      <ModalLayout header={header} footer={footer}>
        {view.hasPanTiltZoomTrackFailed() ? (
          <div className="device-settings__centered" role="alert">
            <Text color="error">{formatMessage(texts.failedToLoadExtendedCameraSettings)}</Text>
            <Button raised onClick={view.onRetry}>
              {formatMessage(texts.tryAgain)}
            </Button>
          </div>
        ) : (
          <div className="camera-controls__picture">
            <VideoSelfView
              videoTrack={videoTrack}
              isLoading={view.hasPanTiltZoomTrackLoading()}
              isActiveMirrorViewMode={isActiveMirrorViewMode}
            />
          </div>
        )}
        <div className="camera-controls">
          {view.hasPositionConstraintsAvailable() && <PositionControls {...props} />}
          {view.hasColorPaletteConstraintsAvailable() && <ColorPaletteControls view={view} />}
        </div>
      </ModalLayout>
    </Modal>
  );
});

type Props = WithKeyboard & {
  /** The camera's own. For another one give the button another `key`. */
  videoTrack: MediaStreamTrack;
  /**
   * Goes to the position controls as well as to the preview, because the direction of a move
   * depends on it.
   */
  isActiveMirrorViewMode: boolean;
};

/** Appears once the camera has turned out to have controls. */
export const ExtendedVideoSettingsButton = observer(function ExtendedVideoSettingsButton({
  videoTrack,
  isActiveMirrorViewMode,
  actionsOrchestrator,
}: Props) {
  const formatMessage = useFormatMessage();
  // The initializer keeps one store across renders. Creating it in each render would lose the
  // state and ask for the camera again, as a new store checks at once for controls.
  const [store] = useState(() =>
    createExtendedVideoSettingsStore({ coreApi: createExtendedVideoSettingsCoreApi(videoTrack) }),
  );
  const view = usePropsView(ExtendedVideoSettingsPresenter, { store });
  const isOpen = view.hasModalActive();
  // While the dialog is closed no Escape handler is given. The hook must run on each render, so it
  // stands above the return for a camera without controls.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEscapeButton: isOpen ? view.onClose : undefined,
  });
  // Also the case at first, since the check for controls is asynchronous.
  if (!view.hasModalAvailable()) return null;
  // The overlay stays mounted while closed and only `active` changes. Rendering it only when
  // `isOpen` is true would remove it before it could report `onHidden`, and the track would not be
  // released.
  return (
    <>
      <Button outlined size="medium" active={isOpen} onClick={view.onOpen}>
        {formatMessage(texts.extendedSettings)}
      </Button>
      <Portal>
        <PositioningOverlay centered withBackdrop active={isOpen} onHidden={view.onHidden}>
          <ExtendedVideoSettingsModal view={view} isActiveMirrorViewMode={isActiveMirrorViewMode} />
        </PositioningOverlay>
      </Portal>
    </>
  );
});
