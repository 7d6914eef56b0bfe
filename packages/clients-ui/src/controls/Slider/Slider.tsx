/*
 * Puts a styled block with a tooltip and hover handlers around `SliderControl`, which does the
 * actual work.
 */
import './Slider.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler } from 'react';

import { createBlock } from '../../className';
import { SliderControl, type SliderControlProps } from './SliderControl';

/**
 * `keyStep` is not among these, so its default applies: from 0 to 100 with step 1, an arrow key
 * moves by 1.
 */
export type SliderProps = Pick<
  SliderControlProps,
  'min' | 'max' | 'step' | 'value' | 'disabled' | 'isVertical' | 'onChange' | 'onChangeComplete'
> & {
  title?: string;
  onMouseEnter?: MouseEventHandler<HTMLDivElement>;
  onMouseLeave?: MouseEventHandler<HTMLDivElement>;
};

const block = createBlock('slider');
const getModifiers = resolveGetBemMods<SliderProps>({ settings: ['isVertical'] });

/**
 * The title is both the tooltip and the name that screen readers give the handle.
 */
export function Slider({ title, onMouseEnter, onMouseLeave, ...control }: SliderProps) {
  return (
    <div className={block(getModifiers(control))} title={title} onMouseEnter={onMouseEnter} onMouseLeave={onMouseLeave}>
      <SliderControl {...control} className={block.element('slider')} label={title} />
    </div>
  );
}
