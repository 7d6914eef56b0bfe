import './CircularProgress.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { BackdropLoader } from '../BackdropLoader/BackdropLoader';

/** The circle of each size. An arc of half of it is drawn. */
export const CircularProgressSizeParams = {
  large: { box: 48, radius: 18, circumference: 113.097, offset: 56.549, stroke: 4, patchStroke: 3.2 },
  medium: { box: 32, radius: 12.5, circumference: 78.54, offset: 39.28, stroke: 3, patchStroke: 2.4 },
  small: { box: 24, radius: 8.75, circumference: 54.978, offset: 27.489, stroke: 4, patchStroke: 2 },
};

type Circle = (typeof CircularProgressSizeParams)['large'];

export type CircularProgressProps = {
  active?: boolean;
  size?: keyof typeof CircularProgressSizeParams;
  /** "light" takes the colour of the text around. */
  color?: 'light' | 'primary';
  alignment?: 'center';
  /** True dims what the spinner lies on; a text only marks the spinner, for an owner that dims by itself. */
  backdrop?: boolean | string;
};

/** By the names of camera formats. */
export const AspectRatio = {
  sixteenToNine: 'sixteen-to-nine',
  fourToThree: 'sixteen-to-three',
  elevenToNine: 'eleven-to-nine',
} as const;

export type CircularProgressWrapperProps = {
  children?: ReactNode;
  large?: boolean;
  aspectRatio?: (typeof AspectRatio)[keyof typeof AspectRatio];
};

const block = createBlock('circular-progress');
const getModifiers = resolveGetBemMods<CircularProgressProps>({
  settings: ['active', 'backdrop'],
  values: ['size', 'color', 'alignment'],
});
const getWrapperModifiers = resolveGetBemMods<CircularProgressWrapperProps>({
  settings: ['large'],
  values: ['aspectRatio'],
});

function CircleGraphic({ box, radius, circumference, offset, stroke }: Circle) {
  return (
    <svg className={block.element('indeterminate-circle-graphic')} viewBox={`0 0 ${box} ${box}`}>
      <circle
        cx={box / 2}
        cy={box / 2}
        r={radius}
        strokeDasharray={circumference}
        strokeDashoffset={offset}
        strokeWidth={stroke}
      />
    </svg>
  );
}

/** A spinner, for work of unknown length. */
export function CircularProgress({
  active = false,
  size = 'large',
  color = 'light',
  alignment,
  backdrop = false,
}: CircularProgressProps) {
  const circle = CircularProgressSizeParams[size] ?? CircularProgressSizeParams.large;
  return (
    <>
      <div
        className={block(getModifiers({ active, backdrop, size, color, alignment }))}
        {...(active && { role: 'progressbar', 'aria-valuemin': 0, 'aria-valuemax': 1 })}
      >
        <div className={block.element('indeterminate-container')}>
          <div className={block.element('spinner-layer')}>
            <div className={block.element('circle-clipper', { left: true })}>
              <CircleGraphic {...circle} />
            </div>
            <div className={block.element('gap-patch')}>
              <CircleGraphic {...circle} stroke={circle.patchStroke} />
            </div>
            <div className={block.element('circle-clipper', { right: true })}>
              <CircleGraphic {...circle} />
            </div>
          </div>
        </div>
      </div>
      {backdrop === true && <BackdropLoader elevated active={active} />}
    </>
  );
}

/** Keeps the place of a picture that a spinner stands for. */
export function CircularProgressWrapper({ children, ...format }: CircularProgressWrapperProps) {
  return <div className={block.element('wrapper', getWrapperModifiers(format))}>{children}</div>;
}
