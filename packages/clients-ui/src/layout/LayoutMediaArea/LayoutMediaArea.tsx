import { createContext, type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

import { createBlock } from '../../className';
import type { MediaAreaPlacement } from './mediaPanelSize';

export type LayoutMediaAreaProps = {
  children?: ReactNode;
  /** Usually a `LayoutMediaPanel`. */
  panel?: ReactNode;
  /** Hears of the side at each measurement. */
  onChangeRight?: (isRight: boolean) => void;
};

/** From this width on, the panel stands beside the workspace. */
const MIN_WIDTH_FOR_RIGHT = 1200;

const block = createBlock('layout');

/** Nothing outside of a media area. */
export const MediaAreaPlacementContext = createContext<MediaAreaPlacement | undefined>(undefined);

function getNextPlacement(
  previous: MediaAreaPlacement | undefined,
  { width, height }: { width: number; height: number },
): MediaAreaPlacement {
  const isRight = width >= MIN_WIDTH_FOR_RIGHT;
  const availableSize = isRight ? width : height;
  if (previous?.isRight === isRight && previous.availableSize === availableSize) return previous;
  const hasMoved = previous !== undefined && previous.isRight !== isRight;
  const enterFrom = isRight ? 'right' : 'bottom';
  return { isRight, availableSize, enterFrom: hasMoved ? enterFrom : previous?.enterFrom };
}

/** The workspace with a panel: beside it where there is room, else below it. */
export function LayoutMediaArea({ children, panel, onChangeRight }: LayoutMediaAreaProps) {
  const areaRef = useRef<HTMLDivElement>(null);
  const panelRef = useRef<HTMLDivElement>(null);
  const [placement, setPlacement] = useState<MediaAreaPlacement>();

  const measure = useEffectEvent((size: { width: number; height: number }) => {
    setPlacement((previous) => getNextPlacement(previous, size));
    onChangeRight?.(size.width >= MIN_WIDTH_FOR_RIGHT);
  });
  useLayoutEffect(() => {
    // Only a panel that is there already can't wait for the observer: it would jump after its first picture.
    if (panelRef.current!.hasChildNodes()) measure(areaRef.current!.getBoundingClientRect());
  }, []);
  useEffect(() => {
    const observer = new ResizeObserver((entries) => {
      for (const { contentRect } of entries) measure(contentRect);
    });
    observer.observe(areaRef.current!);
    return () => observer.disconnect();
  }, []);

  return (
    <div ref={areaRef} className={block.element('media-area')}>
      {children}
      <div ref={panelRef} className={block.element('panel', { 'enter-from': placement?.enterFrom })}>
        <MediaAreaPlacementContext value={placement}>{panel}</MediaAreaPlacementContext>
      </div>
    </div>
  );
}
