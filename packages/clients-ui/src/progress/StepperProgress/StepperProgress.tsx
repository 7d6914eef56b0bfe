/*
 * Scales a bar to the share of finished steps and gives the same numbers to screen readers.
 */
import './StepperProgress.css';

import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';

export type StepperProgressProps = {
  total: number;
  /**
   * Expected from 0 to `total`. It isn't clamped: 6 of 5 would give `scaleX(1.2)`.
   */
  current: number;
  color?: 'green' | 'blue';
  /** What screen readers call it. */
  label?: string;
};

const block = createBlock('stepper-progress');
const getModifiers = resolveGetBemMods<StepperProgressProps>({ values: ['color'] });

/** How many steps of several are done. */
export function StepperProgress({ total, current, color = 'green', label }: StepperProgressProps) {
  // 2 of 5 steps give `scaleX(0.4)`. A `total` of 0 gives 0, where the division would yield NaN or
  // Infinity.
  return (
    <div
      className={block(getModifiers({ color }))}
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={total}
      aria-valuenow={current}
    >
      <div className={block.element('bar')} style={{ transform: `scaleX(${total > 0 ? current / total : 0})` }} />
    </div>
  );
}
