/*
 * Wraps the general slider for use on a video's time line and adds a bubble with text at its
 * handle. The current value goes through `getTooltip` once per render, and the result serves both
 * as the bubble and as the slider's value text. One hover state, which outlasts the pointer by a
 * moment, controls the look of the wrapper and whether the bubble is visible.
 */
import './SliderVideo.css';

import { cloneElement, type HTMLAttributes, type ReactElement, type ReactNode } from 'react';

import { createBlock } from '../../className';
import { SliderControl, type SliderControlProps } from '../../controls/Slider/SliderControl';
import { useLingeringHover } from './useLingeringHover';

export type SliderVideoControlProps = Pick<
  SliderControlProps,
  'min' | 'max' | 'step' | 'keyStep' | 'label' | 'onChange' | 'onChangeComplete'
> & {
  value: number;
  /** The text at the handle. Without one there is no tooltip. */
  getTooltip?: (value: number) => string | number | undefined;
};

export type SliderVideoTooltipWrapperProps = {
  value: ReactNode;
  visible: boolean;
  /** The handle. */
  children: ReactElement<HTMLAttributes<HTMLElement>>;
};

const block = createBlock('slider-video');
const tooltipBlock = createBlock('slider-video-tooltip-wrapper');

/** Puts a bubble over a handle. It stands inside, and so moves along. */
function SliderVideoTooltipWrapper({ value, visible, children }: SliderVideoTooltipWrapperProps) {
  // Cloning keeps the handle's own element and props, so no extra wrapper comes between it and the
  // slider. The bubble takes the place of any children the handle had.
  return cloneElement(
    children,
    {},
    <span className={tooltipBlock({ visible })}>
      <span className="slider-video-tooltip">{value}</span>
    </span>,
  );
}

function withTooltip(handle: SliderVideoTooltipWrapperProps['children'], value: ReactNode, visible: boolean) {
  // Only undefined removes the bubble; 0 is a valid text, as at the start of a time line.
  if (value === undefined) return handle;
  return (
    <SliderVideoTooltipWrapper value={value} visible={visible}>
      {handle}
    </SliderVideoTooltipWrapper>
  );
}

/** The handle that seeks. */
export function SliderVideoControl({
  value,
  getTooltip = (current) => current,
  onChange,
  ...range
}: SliderVideoControlProps) {
  const { hover, setHover, handlers } = useLingeringHover();
  // With the default getter this is the bare value; a getter that returns undefined leaves out
  // both bubble and value text.
  const tooltip = getTooltip(value);
  const change = (next: number) => {
    // Any change shows the bubble, even one made while the pointer is not over the control.
    setHover();
    onChange(next);
  };
  return (
    <div className={block.element('slider-wrapper', { hover })} {...handlers}>
      <SliderControl
        {...range}
        className={block.element('slider')}
        value={value}
        valueText={tooltip?.toString()}
        handleRender={(handle) => withTooltip(handle, tooltip, hover)}
        onChange={change}
      />
    </div>
  );
}
