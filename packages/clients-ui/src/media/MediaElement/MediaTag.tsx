import './Media.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, Ref } from 'react';

import { createBlock } from '../../className';
import { clientsUiLogger } from '../../logger';

export type MediaTagProps = {
  /** A video, unless it is "audio". */
  type?: 'audio' | 'video';
  mirror?: boolean;
  /** Out of sight; picture and sound go on. */
  hidden?: boolean;
  /** Without a ground of its own beside the picture. */
  transparent?: boolean;
  controls?: boolean;
  playsInline?: boolean;
  disablePictureInPicture?: boolean;
  forwardedRef?: Ref<HTMLMediaElement>;
  /** Not only for tests: the shell finds the video that it may float by this mark. */
  testid?: string;
  onClick?: MouseEventHandler<HTMLMediaElement>;
};

const block = createBlock('media');
const getModifiers = resolveGetBemMods<MediaTagProps>({ settings: ['mirror', 'hidden', 'transparent'] });

/** The bare video or audio element. */
export function MediaTag({
  type,
  mirror = false,
  hidden = false,
  transparent = false,
  controls,
  playsInline = true,
  disablePictureInPicture,
  forwardedRef,
  testid,
  onClick,
}: MediaTagProps) {
  clientsUiLogger('render', { mirror, hidden, transparent, testid, type, controls, playsInline });
  const shared = {
    className: block(getModifiers({ mirror, hidden, transparent })),
    controls,
    preload: 'auto',
    'data-testid': testid,
    onClick,
  };
  if (type === 'audio') return <audio {...shared} ref={forwardedRef} />;
  return (
    <video
      {...shared}
      ref={forwardedRef as Ref<HTMLVideoElement>}
      playsInline={playsInline}
      disablePictureInPicture={disablePictureInPicture}
    />
  );
}
