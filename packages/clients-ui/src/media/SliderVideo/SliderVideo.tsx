import './SliderVideo.css';

import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { useLingeringHover } from './useLingeringHover';

export type SliderVideoProps = { title?: string; children?: ReactNode };
export type SliderVideoBufferBarProps = { max: number; value: number };

const block = createBlock('slider-video');

/** The time line of a video: what is loaded, and where playback is. */
export function SliderVideo({ title, children }: SliderVideoProps) {
  const { hover, handlers } = useLingeringHover();
  return (
    <div className={block({ hover })} title={title} {...handlers}>
      {children}
    </div>
  );
}

/** How far the video is loaded. */
export function SliderVideoBufferBar({ max, value }: SliderVideoBufferBarProps) {
  const percent = max > 0 ? Math.min((value / max) * 100, 100) : 0;
  return <div className={block.element('slider-preload')} style={{ width: `${percent}%` }} />;
}
