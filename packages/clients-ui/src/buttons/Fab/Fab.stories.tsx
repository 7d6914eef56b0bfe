/*
 * Shows the Fab in its colors, its sizes, as a bar of call controls and with a tooltip that stays
 * up. The stories set fixed props and pass no click handler, so pressing a button here changes no
 * state.
 */
import { Badge } from '../../cards/Badge/Badge';
import { Fab, type FabProps } from './Fab';

const COLORS: FabProps['color'][] = [
  'green',
  'red',
  'primary',
  'orange',
  'split-button',
  'light-gray',
  'hint',
  'transparent',
];

/**
 * The color serves as React key and as title at once, so an entry repeated in COLORS would give
 * two buttons the same key.
 */
export const Colors = () => COLORS.map((color) => <Fab key={color} icon="mic" color={color} title={color} />);

export const Sizes = () => (
  <>
    <Fab icon="call" title="Call" />
    <Fab icon="call" title="Call" medium />
    <Fab icon="call" title="Call" mini />
    <Fab icon="call" title="Call" smallest />
    <Fab icon="call" title="Call" label="Call" />
  </>
);

export const CallBar = () => (
  <>
    <Fab icon="mic_off" title="Turn on the microphone" mini color="split-button" shape="rounded-square" />
    <Fab icon="videocam" title="Turn off the camera" mini color="split-button" shape="rounded-square" active />
    <Fab
      icon="chat"
      title="Chat"
      mini
      color="split-button"
      shape="rounded-square"
      badge={<Badge size="small">3</Badge>}
    />
    <Fab icon="screen_share" title="Share the screen" mini color="split-button" shape="rounded-square" disabled />
    <Fab icon="call_end" title="Leave" mini color="red" shape="rounded-square" />
  </>
);

/**
 * React reads the bare 32 as pixels; they leave room above the button for a tooltip placed at the
 * top.
 */
export const WithTooltip = () => (
  <div style={{ paddingTop: 32 }}>
    <Fab icon="mic" title="Microphone" tooltip="You are muted" positionTooltip="top" isTooltipPermanentShowing />
  </div>
);
