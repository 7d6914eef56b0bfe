import { LoaderWrapper } from '../Loader/Loader';
import { CircularProgress, CircularProgressWrapper } from './CircularProgress';

/** In a line of its own, under a list for instance. */
export const CircularProgressSmall = () => (
  <LoaderWrapper flex>
    <CircularProgress active size="small" />
  </LoaderWrapper>
);

/** In the place of content that isn't there yet. */
export const CircularProgressLarge = () => (
  <CircularProgressWrapper large>
    <CircularProgress active size="large" alignment="center" />
  </CircularProgressWrapper>
);

/** On content that can't be used for now. */
export const CircularProgressBackdrop = () => <CircularProgress active backdrop size="large" alignment="center" />;
