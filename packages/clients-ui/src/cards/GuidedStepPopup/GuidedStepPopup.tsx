/*
 * Draws one step of a tour: a header with the close button, the text, the progress and the buttons
 * passed as children. It holds no state, so moving on means that the caller passes another
 * currentStep.
 */
import './GuidedStepPopup.css';

import type { ReactNode } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { StepperProgress } from '../../progress/StepperProgress/StepperProgress';

export type GuidedStepPopupProps = {
  /**
   * Doubles as the label of the progress; without it the heading is left out and that label is
   * undefined.
   */
  title?: string;
  subtitle?: ReactNode;
  /** What the close button is called. */
  closeTitle?: string;
  /**
   * The stories pass 5 of 5 for the last step, so counting starts at 1.
   */
  currentStep: number;
  totalSteps: number;
  /** The buttons of the step. */
  children?: ReactNode;
  /**
   * Called without the click event. When it is missing, the close button is still drawn, and
   * pressing it calls nothing.
   */
  onClose?: () => void;
};

const block = createBlock('guided-step-popup');

/** The card of one step of a guided tour. */
export function GuidedStepPopup({
  title,
  subtitle,
  closeTitle,
  currentStep,
  totalSteps,
  children,
  onClose,
}: GuidedStepPopupProps) {
  return (
    <article className={block()}>
      <header className={block.element('header')}>
        {title && <h2 className={block.element('title')}>{title}</h2>}
        <IconButton
          color="gray"
          icon="close"
          size="medium-dense"
          variant="hoverBackground"
          title={closeTitle}
          onClick={() => onClose?.()}
        />
      </header>
      {subtitle && <p className={block.element('subtitle')}>{subtitle}</p>}
      <div className={block.element('progress')}>
        <StepperProgress color="blue" current={currentStep} total={totalSteps} label={title} />
      </div>
      <footer className={block.element('actions')}>{children}</footer>
    </article>
  );
}
