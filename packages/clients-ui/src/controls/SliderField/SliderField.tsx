/*
 * Lays out a `Slider` with an optional label above it and optional icons at its ends, passing the
 * remaining properties on to it.
 */
import './SliderField.css';

import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { FloatingLabel } from '../../fields/Field/FloatingLabel';
import { Slider, type SliderProps } from '../Slider/Slider';

export type SliderFieldProps = Omit<SliderProps, 'isVertical' | 'onMouseEnter' | 'onMouseLeave'> & {
  /** Also the title, unless that is given. */
  label?: string;
  /** Elements, usually each an `Icon`. */
  iconLeft?: ReactNode;
  iconRight?: ReactNode;
};

const block = createBlock('slider-field');

/**
 * `title` falls back to `label`, so `label` has to be destructured first. With only the label
 * "Contrast", the title is "Contrast" too; an explicit empty title is kept, because defaults
 * replace only undefined.
 */
export function SliderField({ label = '', title = label, iconLeft, iconRight, ...slider }: SliderFieldProps) {
  return (
    <div className={block()}>
      {label !== '' && (
        <div className={block.element('label')}>
          <FloatingLabel floatAbove>{label}</FloatingLabel>
        </div>
      )}
      <div className={block.element('content')}>
        <div className={block.element('slider')}>
          {iconLeft && <div className={block.element('icon-left')}>{iconLeft}</div>}
          <Slider {...slider} title={title} />
          {iconRight && <div className={block.element('icon-right')}>{iconRight}</div>}
        </div>
      </div>
    </div>
  );
}
