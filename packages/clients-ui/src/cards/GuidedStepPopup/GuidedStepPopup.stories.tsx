/*
 * Shows a step in the middle of a tour and the last one, which has no title or subtitle.
 */
import { Button } from '../../buttons/Button/Button';
import { GuidedStepPopup } from './GuidedStepPopup';

export const Step = () => (
  <GuidedStepPopup
    title="Share your screen"
    subtitle="Show the others a window or the whole screen. They see it next to your picture."
    closeTitle="Close"
    currentStep={2}
    totalSteps={5}
  >
    <Button unelevated>Back</Button>
    <Button raised>Next</Button>
  </GuidedStepPopup>
);

/**
 * Current and total are both 5, so this is the progress at its end.
 */
export const Untitled = () => (
  <GuidedStepPopup closeTitle="Close" currentStep={5} totalSteps={5}>
    <Button raised>Done</Button>
  </GuidedStepPopup>
);
