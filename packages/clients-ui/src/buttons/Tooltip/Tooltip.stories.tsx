/*
 * Shows the bubble plain, in its primary type, over several lines and with a close button.
 */
import { Tooltip } from './Tooltip';

export const Types = () => (
  <>
    <Tooltip>Mute the microphone</Tooltip>
    <Tooltip type="primary">Someone speaks</Tooltip>
    <Tooltip nowrap={false}>A longer text goes over several lines, so that the bubble never becomes too wide</Tooltip>
    <Tooltip onClose={() => {}}>Your microphone is off</Tooltip>
  </>
);
