/*
 * Fills the popup of a step with its texts, its progress and the buttons for skip, back and next.
 * It keeps no state of its own: presses go straight to the callbacks, and on mounting the primary
 * button takes the focus.
 */
import { ButtonCompact, GuidedStepPopup, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { useEffect, useRef } from 'react';

type Props = Record<'onBack' | 'onNext' | 'onSkip', () => void> & {
  title: string;
  content: string;
  /**
   * Counts from zero. With a size of 4, index 0 shows as step 1 and has no back button, and index
   * 3 labels the primary button as done.
   */
  index: number;
  size: number;
};

export function TourTooltip({ title, content, index, size, onBack, onNext, onSkip }: Props) {
  const formatMessage = useFormatMessage();
  const primaryRef = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // Without `preventScroll` the browser could scroll the page to the button.
    const takeFocus = () => primaryRef.current?.focus({ preventScroll: true });
    takeFocus();
    // The menu with "Help" gives the focus back to its button a moment after it has closed.
    const timer = setTimeout(takeFocus);
    return () => clearTimeout(timer);
  }, []);
  return (
    <GuidedStepPopup
      title={title}
      subtitle={content}
      closeTitle={formatMessage(texts.skip)}
      currentStep={index + 1}
      totalSteps={size}
      onClose={onSkip}
    >
      <span className="tour-overlay__skip">
        <ButtonCompact variant="secondary" label={formatMessage(texts.skip)} onClick={onSkip} />
      </span>
      {index > 0 && <ButtonCompact variant="secondary" label={formatMessage(texts.back)} onClick={onBack} />}
      <ButtonCompact
        ref={primaryRef}
        variant="primary"
        label={formatMessage(index === size - 1 ? texts.done : texts.next)}
        onClick={onNext}
      />
    </GuidedStepPopup>
  );
}
