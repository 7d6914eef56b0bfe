/*
 * Draws the remote stream, inline or in a dialog on top, and turns clicks on it into positions in
 * the source frame. The dialog reuses the inline component, so clicks are mapped against the size
 * of the element that was hit.
 */
import { createBlock, IconButton, MediaElement, useFormatMessage, useKeyboardActions } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import type { MouseEvent, Ref } from 'react';

import { Dialog } from '../../shared';
import type { RemoteBrowserKeys } from '../contracts';
import { type RemoteMouseClick, toRemoteMouseClick } from './remoteInput';

const block = createBlock('remote-browser');

type RemoteVideoProps = { mediaStream: MediaStream | undefined; onClick: (click: RemoteMouseClick) => void };

export function RemoteVideo({ mediaStream, onClick }: RemoteVideoProps) {
  const forwardClick = (event: MouseEvent<HTMLMediaElement>) => {
    // Only a video element has a frame size to map to. Another element gives false and a click
    // beside the picture gives undefined, and neither is forwarded.
    const click = event.currentTarget instanceof HTMLVideoElement && toRemoteMouseClick(event, event.currentTarget);
    if (click) onClick(click);
  };
  // Browsers commonly block unmuted autoplay without a user gesture, so `muted` lets the stream
  // start by itself.
  return <MediaElement autoplay loop muted disablePictureInPicture mediaStream={mediaStream} onClick={forwardClick} />;
}

type ExpandedProps = RemoteVideoProps &
  RemoteBrowserKeys & { ref: Ref<HTMLDivElement>; onClose: () => void; onEscape: () => void };

/**
 * `onClose` belongs to the button and `onEscape` to the key, which lets the caller treat them
 * differently. What remains in `video` is just the stream and the click handler.
 */
export function ExpandedRemoteVideo({
  actionsOrchestrator,
  actionsPriority,
  ref,
  onClose,
  onEscape,
  ...video
}: ExpandedProps) {
  const formatMessage = useFormatMessage();
  // Before the remote browser, which takes all other keys, and before the dialog underneath.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: actionsPriority + 1, passesEnterOn: true },
    onPressEscapeButton: onEscape,
  });
  return (
    <Dialog zIndexHighest>
      <div ref={ref} className={block.element('expanded')}>
        <RemoteVideo {...video} />
        <div className={block.element('collapse')}>
          <IconButton icon="close" size="medium" title={formatMessage(texts.close)} onClick={onClose} />
        </div>
      </div>
    </Dialog>
  );
}
