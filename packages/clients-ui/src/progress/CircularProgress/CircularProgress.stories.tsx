/*
 * Stories for the spinners in their sizes, and for the ways to dim what lies below.
 */
import { BackdropLoader } from '../BackdropLoader/BackdropLoader';
import { ProgressCircular } from '../ProgressCircular/ProgressCircular';
import { AspectRatio, CircularProgress, CircularProgressWrapper } from './CircularProgress';

export const Sizes = () => (
  <>
    <CircularProgress active size="small" />
    <CircularProgress active size="medium" />
    <CircularProgress active size="large" color="primary" />
    <ProgressCircular active />
  </>
);

/**
 * `backdrop` is true here, so the spinner brings its own elevated `BackdropLoader`. The second box
 * shows a backdrop alone, without elevation.
 */
export const OnPictures = () => (
  <>
    <div style={{ width: 240 }}>
      <CircularProgressWrapper aspectRatio={AspectRatio.sixteenToNine}>
        <CircularProgress active alignment="center" backdrop />
      </CircularProgressWrapper>
    </div>
    <div style={{ position: 'relative', width: 120, height: 80 }}>
      <BackdropLoader active />
    </div>
  </>
);
