/*
 * Shows the mark while one watches live and while one doesn't.
 */
import { OnAir } from './OnAir';

export const States = () => (
  <>
    <OnAir active description="Live" />
    <OnAir description="Live" />
  </>
);
