import RangeSlider from '@rc-component/slider';
import { clampResolve } from '@pelora/utils';
import { cloneElement, type ComponentProps, type KeyboardEvent, useCallback } from 'react';

type RangeSliderProps = ComponentProps<typeof RangeSlider>;

export type SliderControlProps = {
  min?: number;
  max?: number;
  step?: number;
  /** By how much an arrow key moves the handle. By default it is a hundredth of the range, and never less than `step`. */
  keyStep?: number;
  value?: number;
  disabled?: boolean;
  isVertical?: boolean;
  /** Its parts are called `<className>-rail`, `-track`, `-handle` and so on. They come without any look. */
  className?: string;
  /** What screen readers call the handle. */
  label?: string;
  /** What they say in place of the value. */
  valueText?: string;
  handleRender?: RangeSliderProps['handleRender'];
  onChange: (value: number) => void;
  onChangeComplete?: (value: number) => void;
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

/** The bare range control, for sliders with a look of their own. */
export function SliderControl({
  min = 0,
  max = 100,
  step = 1,
  keyStep = Math.max(step, (max - min) / 100),
  value,
  isVertical,
  className,
  label,
  valueText,
  handleRender,
  onChange,
  onChangeComplete,
  ...range
}: SliderControlProps) {
  const onChangeValue = useCallback(
    (value: number | number[]) => {
      if (typeof value === 'number') onChange(value);
    },
    [onChange],
  );
  const moveByKey = (event: KeyboardEvent) => {
    const moves = KEY_MOVES[event.key];
    if (!moves || value === undefined || range.disabled) return false;
    event.preventDefault();
    const steps = Math.round((value - min + moves * keyStep) / step);
    // Without the traces of binary fractions.
    onChange(clampResolve(min, max)(Number((min + steps * step).toFixed(6))));
    return true;
  };
  return (
    <RangeSlider
      {...range}
      min={min}
      max={max}
      step={step}
      value={value}
      vertical={isVertical}
      prefixCls={className}
      ariaLabelForHandle={label}
      ariaValueTextFormatterForHandle={valueText === undefined ? undefined : () => valueText}
      handleRender={(handle, state) => {
        const { onKeyDown } = handle.props;
        const own = cloneElement(handle, {
          onKeyDown(event: KeyboardEvent<HTMLDivElement>) {
            if (!moveByKey(event)) onKeyDown?.(event);
          },
        });
        return handleRender ? handleRender(own, state) : own;
      }}
      onChange={onChangeValue}
      onChangeComplete={onChangeComplete as RangeSliderProps['onChangeComplete']}
    />
  );
}
