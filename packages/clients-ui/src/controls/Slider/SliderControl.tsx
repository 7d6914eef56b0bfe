import RangeSlider from '@rc-component/slider';
import { type ComponentProps, useCallback } from 'react';

type RangeSliderProps = ComponentProps<typeof RangeSlider>;

export type SliderControlProps = {
  min?: number;
  max?: number;
  step?: number;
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

/** The bare range control, for sliders with a look of their own. */
export function SliderControl({
  step = 1,
  isVertical,
  className,
  label,
  valueText,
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
  return (
    <RangeSlider
      {...range}
      step={step}
      vertical={isVertical}
      prefixCls={className}
      ariaLabelForHandle={label}
      ariaValueTextFormatterForHandle={valueText === undefined ? undefined : () => valueText}
      onChange={onChangeValue}
      onChangeComplete={onChangeComplete as RangeSliderProps['onChangeComplete']}
    />
  );
}
