/*
 * Shows the bar in both colours, at 2 and at 4 of 5 steps; green is the default.
 */
import { StepperProgress } from './StepperProgress';

export const Colors = () => (
  <>
    <div style={{ width: 200 }}>
      <StepperProgress total={5} current={2} label="Settings" />
    </div>
    <div style={{ width: 200 }}>
      <StepperProgress total={5} current={4} label="Tour" color="blue" />
    </div>
  </>
);
