export { BackdropLoader, type BackdropLoaderProps } from './BackdropLoader/BackdropLoader';
export {
  AspectRatio,
  CircularProgress,
  type CircularProgressProps,
  CircularProgressSizeParams,
  CircularProgressWrapper,
  type CircularProgressWrapperProps,
} from './CircularProgress/CircularProgress';
export {
  ProgressCircular,
  type ProgressCircularProps,
  ProgressCircularWrapper,
} from './ProgressCircular/ProgressCircular';
export { Loader, type LoaderProps, LoaderWrapper, type LoaderWrapperProps } from './Loader/Loader';
export { LoaderCall } from './LoaderCall/LoaderCall';
export { StepperProgress, type StepperProgressProps } from './StepperProgress/StepperProgress';
export {
  CircularProgressBackdrop,
  CircularProgressLarge,
  CircularProgressSmall,
} from './CircularProgress/placedProgress';
