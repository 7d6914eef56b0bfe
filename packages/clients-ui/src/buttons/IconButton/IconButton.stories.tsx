/*
 * Shows the IconButton in its sizes, in a choice of colors, in single states and on a black
 * ground. The first two stories map over lists typed by the component's props, so a value that the
 * prop no longer allows fails to compile.
 */
import { Badge } from '../../cards/Badge/Badge';
import { IconButton, type IconButtonProps } from './IconButton';

const SIZES: IconButtonProps['size'][] = ['small', 'medium-small', 'medium-dense', 'medium', 'biggest'];
const COLORS: IconButtonProps['color'][] = ['gray', 'medium-gray', 'blue', 'error'];

export const Sizes = () => SIZES.map((size) => <IconButton key={size} icon="more_vert" title={size} size={size} />);

export const Colors = () => COLORS.map((color) => <IconButton key={color} icon="mic" title={color} color={color} />);

export const States = () => (
  <>
    <IconButton icon="chat" title="Chat" active />
    <IconButton icon="chat" title="Chat" disabled />
    <IconButton icon="chat" title="Chat" variant="hoverBackground" />
    <IconButton icon="chat" title="Chat" badge={<Badge size="small">3</Badge>} />
  </>
);

/**
 * The light color is shown here on black rather than in the list of colors above.
 */
export const OnVideo = () => (
  <div style={{ padding: 8, borderRadius: 10, background: '#000' }}>
    <IconButton icon="close_fullscreen" title="Leave full screen" color="light" />
  </div>
);
