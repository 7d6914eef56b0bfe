import './VideoPositioning.css';

import { getBrowserInfo, resolveGetBemMods } from '@pelora/utils';
import { type MouseEventHandler, type ReactNode, useState } from 'react';

import { createBlock } from '../../className';

export const VideoPosition = {
  full: 'full',
  primary: 'primary',
  secondary: 'secondary',
  hidden: 'hidden',
} as const;

type Place = {
  position?: (typeof VideoPosition)[keyof typeof VideoPosition];
  /** How many tiles share the position. */
  positionSize?: number;
  /** Which of them this is, from 1. */
  positionIndex?: number;
};

export type VideoPositioningProps = Place & {
  /** A click moves the tile. */
  zoom?: boolean;
  disabled?: boolean;
  children?: ReactNode;
  onClick?: MouseEventHandler<HTMLDivElement>;
};

const block = createBlock('video-positioning');
const getModifiers = resolveGetBemMods<VideoPositioningProps & { secondaryBigger: boolean }>({
  settings: ['zoom', 'disabled', 'secondaryBigger'],
  values: ['position', 'positionSize', 'positionIndex'],
});

/** The frame of a picture in the workspace: alone, beside another, or small in the corner. */
export function VideoPositioning({
  position,
  positionSize,
  positionIndex,
  zoom,
  disabled,
  children,
  onClick,
}: VideoPositioningProps) {
  // A tile that is told no place stays where it was.
  const [place, setPlace] = useState<Place>({ position, positionSize, positionIndex });
  const hasPlace = position !== undefined || positionSize !== undefined || positionIndex !== undefined;
  const isSame =
    place.position === position && place.positionSize === positionSize && place.positionIndex === positionIndex;
  if (hasPlace && !isSame) setPlace({ position, positionSize, positionIndex });

  const [isYandexBrowser] = useState(() => getBrowserInfo().isYandexBrowser);
  const secondaryBigger = isYandexBrowser && place.position === VideoPosition.secondary;
  return (
    <div className={block(getModifiers({ ...place, zoom, disabled, secondaryBigger }))} onClick={onClick}>
      {children}
    </div>
  );
}
