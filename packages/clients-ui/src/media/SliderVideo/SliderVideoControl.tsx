import './SliderVideo.css';

import { clampResolve, preventDefault } from '@pelora/utils';
import { cloneElement, type HTMLAttributes, type KeyboardEvent, type ReactElement, type ReactNode } from 'react';

import { createBlock } from '../../className';
import { SliderControl, type SliderControlProps } from '../../controls/Slider/SliderControl';
import { useLingeringHover } from './useLingeringHover';

export type SliderVideoControlProps = Pick<
  SliderControlProps,
  'min' | 'max' | 'step' | 'label' | 'onChange' | 'onChangeComplete'
> & {
  value: number;
  /** By how much an arrow key moves the handle, where that is more than `step`. */
  keyStep?: number;
  /** The text at the handle. Without one there is no tooltip. */
  getTooltip?: (value: number) => string | number | undefined;
};

export type SliderVideoTooltipWrapperProps = {
  value: ReactNode;
  visible: boolean;
  /** The handle. */
  children: ReactElement<HTMLAttributes<HTMLElement>>;
};

/** In key steps. */
const KEY_MOVES: Partial<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowDown: -1,
  ArrowRight: 1,
  ArrowUp: 1,
  PageDown: -6,
  PageUp: 6,
};

const block = createBlock('slider-video');
const tooltipBlock = createBlock('slider-video-tooltip-wrapper');

/** Puts a bubble over a handle. It stands inside, and so moves along. */
function SliderVideoTooltipWrapper({ value, visible, children }: SliderVideoTooltipWrapperProps) {
  return cloneElement(
    children,
    {},
    <span className={tooltipBlock({ visible })}>
      <span className="slider-video-tooltip">{value}</span>
    </span>,
  );
}

function withTooltip(handle: SliderVideoTooltipWrapperProps['children'], value: ReactNode, visible: boolean) {
  if (value === undefined) return handle;
  return (
    <SliderVideoTooltipWrapper value={value} visible={visible}>
      {handle}
    </SliderVideoTooltipWrapper>
  );
}

/** The handle that seeks. */
export function SliderVideoControl({
  min = 0,
  max = 100,
  value,
  keyStep,
  getTooltip = (current) => current,
  onChange,
  ...range
}: SliderVideoControlProps) {
  const { hover, setHover, handlers } = useLingeringHover();
  const tooltip = getTooltip(value);
  const change = (next: number) => {
    setHover();
    onChange(next);
  };
  const onKeyDownCapture = (event: KeyboardEvent) => {
    const moves = KEY_MOVES[event.key];
    if (!keyStep || !moves) return;
    preventDefault(event);
    change(clampResolve(min, max)(value + moves * keyStep));
  };
  return (
    <div className={block.element('slider-wrapper', { hover })} {...handlers} onKeyDownCapture={onKeyDownCapture}>
      <SliderControl
        {...range}
        min={min}
        max={max}
        className={block.element('slider')}
        value={value}
        valueText={tooltip?.toString()}
        handleRender={(handle) => withTooltip(handle, tooltip, hover)}
        onChange={change}
      />
    </div>
  );
}
