/*
 * Renders a local picture and arranges its buttons by the size of the tile. It holds no state of
 * its own: callbacks tell the caller that the window opened or closed, or that the user wants the
 * picture hidden. The player gets `renderButtons` and supplies it with the active flag and the
 * click handler.
 */
import './workspace.css';

import {
  Fab,
  FloatContent,
  IconButton,
  MediaPictureInPicture,
  type MediaPictureInPictureProps,
} from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import type { MouseEvent, ReactNode } from 'react';

import { useMessages } from '../../shared';
import { type ActivatePipOptions, useActivatePip } from './useActivatePip';

type Props = ActivatePipOptions &
  Pick<MediaPictureInPictureProps, 'mediaStream' | 'mirror' | 'transparent' | 'isEnabledPip' | 'errorHandle'> & {
    /** The tile is the small one in the corner. */
    isSecondary: boolean;
    hideTitle: string;
    onHide: () => void;
  };

/** One of the user's own pictures, with the buttons that float it and hide it. */
export function SelfViewPip({
  requestPictureInPicture,
  onPipOpened,
  onPipClosed,
  isSecondary,
  hideTitle,
  onHide,
  ...media
}: Props) {
  const formatMessage = useMessages();
  const activate = useActivatePip({ requestPictureInPicture, onPipOpened, onPipClosed });

  // The float button is optional because the small tile needs its close button even where
  // picture-in-picture is not enabled.
  const renderCorner = (pipButton?: ReactNode) => (
    <FloatContent type="opacity" position="top-right-no-padding">
      <div className="call-workspace__tile-buttons">
        {pipButton}
        <IconButton size="small" color="light" icon="close" title={hideTitle} onClick={onHide} />
      </div>
    </FloatContent>
  );
  const renderButtons = ({ active, onClick }: { active: boolean; onClick: (event: MouseEvent) => void }) => {
    const title = formatMessage(active ? texts.deactivatePIP : texts.activatePIP);
    const button = { icon: active ? 'pin_end' : 'picture_in_picture', title, onClick };
    // On the small tile both buttons share the corner; the large one gets a single round button at
    // the right and no way to hide the picture.
    if (isSecondary) return renderCorner(<IconButton {...button} size="small" color="light" />);
    return (
      <FloatContent type="opacity" position="right-center">
        <Fab {...button} color={active ? 'light-gray' : 'light-black'} />
      </FloatContent>
    );
  };
  // The corner outside the player is drawn only with `isEnabledPip` off; otherwise `renderButtons`
  // already brings the close button and it would appear twice.
  return (
    <>
      <MediaPictureInPicture
        {...media}
        muted
        activate={activate}
        renderPIP={renderButtons}
        pipMessage={formatMessage(texts.pictureInPicturePlayback)}
      />
      {isSecondary && !media.isEnabledPip && renderCorner()}
    </>
  );
}
