/*
 * Shows the arrow in its four directions, each 12 pixels in size.
 */
import { ArrowIndicator } from './ArrowIndicator';

export const Directions = () => (
  <>
    <ArrowIndicator direction="up" size={12} />
    <ArrowIndicator direction="right" size={12} />
    <ArrowIndicator direction="down" size={12} />
    <ArrowIndicator direction="left" size={12} />
  </>
);
