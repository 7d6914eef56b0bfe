/*
 * Draws one remote video and keeps its tile in step with the floating window. `activate` awaits
 * the window request, then may move the tile aside; the `onClose` it passed along with the request
 * later brings the tile back and reports the end to the player.
 */
import { MediaPictureInPicture, type MediaPictureInPictureProps } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { PipToggleButton, type RequestPictureInPicture, useMessages } from '../../shared';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { useShortcut } from '../useShortcut';
import type { TileModel } from './createVideoPositioningSmart';

/**
 * The omitted props are set by `RemoteVideoPip` itself, so callers can't pass them.
 */
export type RemoteVideoMedia = Omit<MediaPictureInPictureProps, 'activate' | 'renderPIP' | 'pipMessage'>;

type Props = RemoteVideoMedia & {
  model: TileModel;
  requestPictureInPicture: RequestPictureInPicture;
  registerEnlargeKey: KeyboardActionsOrchestrator['setKeyAlt3NextAction'];
};

/** While the video floats, its tile leaves the stage to the other picture, if there is one. */
export const RemoteVideoPip = observer(function RemoteVideoPip({
  model,
  requestPictureInPicture,
  registerEnlargeKey,
  ...media
}: Props) {
  const formatMessage = useMessages();
  useShortcut(registerEnlargeKey, model.toFull);

  const activate = async (video: HTMLVideoElement, onInactive: () => void) => {
    // Remembers whether this opening moved the tile, so that closing undoes only its own move and
    // leaves a tile that stayed alone.
    let isMoved = false;
    const onClose = () => {
      if (isMoved) {
        model.enable();
        model.restorePosition();
      }
      isMoved = false;
      onInactive();
    };
    const pipWindow = await requestPictureInPicture({ video, onClose });
    // The element may have left the page during the await, so this is checked only now. With
    // `sizeItemsPartialCycle` at 1 the tile stays, at 2 it steps aside. A rejected request never
    // gets here and leaves the tile as it was.
    if (video.isConnected && model.sizeItemsPartialCycle > 1) {
      model.toSecondary();
      model.disable();
      isMoved = true;
    }
    return pipWindow;
  };
  return (
    <MediaPictureInPicture
      {...media}
      activate={activate}
      pipMessage={formatMessage(texts.pictureInPicturePlayback)}
      renderPIP={({ active, onClick }) => (
        <PipToggleButton
          active={active}
          titleActivate={formatMessage(texts.activatePIP)}
          titleDeactivate={formatMessage(texts.deactivatePIP)}
          shouldUseSmallButton={model.hasSecondaryPosition}
          onClick={onClick}
        />
      )}
    />
  );
});
