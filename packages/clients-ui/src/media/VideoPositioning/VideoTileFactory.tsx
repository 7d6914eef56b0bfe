import { getBrowserInfo } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useLayoutEffect, useState } from 'react';

import { isClickInside } from '../../clicks';
import { Watermark } from '../Watermark/Watermark';
import { VideoPosition, VideoPositioning, type VideoPositioningProps } from './VideoPositioning';

export type TilePosition = 'primary-position' | 'secondary-position' | 'full-position' | 'hidden-position';

/** What is to be known of a tile among the others. */
export type TileState = {
  readonly position: TilePosition;
  /** From 0. */
  readonly positionIndex: number;
  readonly positionSize: number;
  readonly disabled: boolean;
  readonly canZoom: boolean;
  nextPosition(): void;
};

/** Decides where each tile of a call stands. */
export type TileStore<State extends TileState> = {
  mount(tile: {
    id: string;
    positionBase: TilePosition;
    positionAfterCall: TilePosition;
    fullCycle: boolean;
  }): TileHandle<State>;
};

type TileHandle<State> = { state: State; setHidden(isHidden: boolean): void; release(): void };

export type VideoTileProps<State extends TileState> = Omit<VideoPositioningProps, 'children'> & {
  id: string;
  positionBase: TilePosition;
  positionAfterCall: TilePosition;
  /** A tile that stands for itself, such as the own picture, and not for what the call is about. */
  isFullCycle: boolean;
  isHidden: boolean;
  isDisabled?: boolean;
  watermarkVideo?: string;
  renderVideo: (tile: { model: State }) => ReactNode;
};

const positions: Partial<Record<string, VideoPositioningProps['position']>> = {
  'secondary-position': VideoPosition.secondary,
  'primary-position': VideoPosition.primary,
  'full-position': VideoPosition.full,
  'hidden-position': VideoPosition.hidden,
};

/** Makes the component that keeps a picture at the place which `store` gives it. */
export function VideoTileFactory<State extends TileState>({ store }: { store: TileStore<State> }) {
  const { isMobileDevice, isIOS } = getBrowserInfo();
  const isFixed = isMobileDevice && isIOS;

  return observer(function VideoTile({
    id,
    positionBase,
    positionAfterCall,
    isFullCycle,
    isHidden,
    isDisabled = false,
    watermarkVideo,
    renderVideo,
    ...frame
  }: VideoTileProps<State>) {
    const [tile, setTile] = useState<TileHandle<State>>();

    // Before anything is painted: a hidden tile must not flash up.
    useLayoutEffect(() => {
      const handle = store.mount({ id, positionBase, positionAfterCall, fullCycle: isFullCycle });
      setTile(handle);
      return () => {
        handle.release();
        setTile(undefined);
      };
    }, [id, positionBase, positionAfterCall, isFullCycle]);
    useLayoutEffect(() => tile?.setHidden(isHidden), [tile, isHidden]);

    if (!tile) return null;
    const { state } = tile;
    const disabled = isDisabled || isFixed || state.disabled;
    const zoom = !disabled && state.canZoom;
    return (
      <VideoPositioning
        {...frame}
        position={positions[state.position] ?? VideoPosition.secondary}
        positionSize={state.positionSize}
        positionIndex={state.positionIndex + 1}
        disabled={disabled}
        zoom={zoom}
        onClick={(event) => {
          if (zoom && isClickInside(event)) state.nextPosition();
        }}
      >
        {watermarkVideo && <Watermark watermarkText={watermarkVideo} />}
        {renderVideo({ model: state })}
      </VideoPositioning>
    );
  });
}
