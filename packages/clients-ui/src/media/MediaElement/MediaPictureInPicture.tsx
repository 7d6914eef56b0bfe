import { type MouseEvent, type ReactNode, useRef, useState } from 'react';

import { createBlock } from '../../className';
import { useUnmountCallback } from '../../helpers/state';
import { clientsUiLogger } from '../../logger';
import { MediaElement, type MediaElementProps } from './MediaElement';

/** An open floating window. */
export type FloatingVideo = {
  close: () => Promise<void>;
  /** From then on nobody is told when the window closes. */
  removeListenerClose: () => void;
};

type PipToggleProps = { active: boolean; onClick: (event: MouseEvent) => void };

export type MediaPictureInPictureProps = Pick<
  MediaElementProps,
  | 'mediaStream'
  | 'sinkId'
  | 'volume'
  | 'muted'
  | 'autoplay'
  | 'mirror'
  | 'transparent'
  | 'testid'
  | 'isAutoPictureInPictureEnabled'
> & {
  /** Whether the user may float the video. */
  isEnabledPip: boolean;
  /** Opens the window. `onInactive` has to be called when it closes, whoever closed it. */
  activate: (video: HTMLVideoElement, onInactive: () => void, shiftKey: boolean) => Promise<FloatingVideo>;
  errorHandle: (level: 'error', error: unknown) => void;
  /** The button that floats the video and brings it back. */
  renderPIP: (toggle: PipToggleProps) => ReactNode;
  /** Stands in for the video while it floats. */
  pipMessage?: ReactNode;
};

const block = createBlock('media');

function PipToggle({ render, ...toggle }: PipToggleProps & { render: MediaPictureInPictureProps['renderPIP'] }) {
  return render(toggle);
}

/** A video that the user can move into a floating window. */
export function MediaPictureInPicture({
  isEnabledPip,
  activate,
  errorHandle,
  renderPIP,
  pipMessage,
  ...media
}: MediaPictureInPictureProps) {
  const [active, setActive] = useState(false);
  const videoRef = useRef<HTMLVideoElement>(null);
  const floatingRef = useRef<Partial<FloatingVideo>>({});
  const isBusyRef = useRef(false);
  const isMountedRef = useRef(true);

  const release = (isOpen: boolean) => {
    const { close, removeListenerClose } = floatingRef.current;
    if (isOpen) close?.().catch((error: unknown) => clientsUiLogger('error', error));
    removeListenerClose?.();
  };
  useUnmountCallback(() => {
    isMountedRef.current = false;
    release(active);
  });

  const open = async (shiftKey: boolean) => {
    try {
      floatingRef.current = await activate(videoRef.current!, () => setActive(false), shiftKey);
      if (isMountedRef.current) setActive(true);
      else release(true);
    } catch (error) {
      errorHandle('error', error);
    }
  };
  const close = async () => {
    try {
      await floatingRef.current.close?.();
      floatingRef.current.close = undefined;
    } catch (error) {
      errorHandle('error', error);
    }
  };
  const toggle = async ({ shiftKey }: MouseEvent) => {
    if (isBusyRef.current) return;
    isBusyRef.current = true;
    try {
      await (active ? close() : open(shiftKey));
    } catch (error) {
      clientsUiLogger('error', error);
    } finally {
      isBusyRef.current = false;
    }
  };

  return (
    <>
      <MediaElement {...media} hidden={active} disablePictureInPicture={!isEnabledPip} forwardedRef={videoRef} />
      {isEnabledPip && <PipToggle render={renderPIP} active={active} onClick={(event) => void toggle(event)} />}
      {active && media.transparent && <div className={block.element('transparent-layout')} />}
      {active && <div className={block.element('pip-message')}>{pipMessage}</div>}
    </>
  );
}
