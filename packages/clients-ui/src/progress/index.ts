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
