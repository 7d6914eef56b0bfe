/*
 * Shows `Icon` in its variants, one story for each kind of choice, with plain font glyphs except
 * in `OwnDrawings`.
 */
import { CustomSvgIcons } from './customSvgIcons';
import { Icon, type IconProps } from './Icon';

const SIZES: IconProps['size'][] = ['smallest', 'small', 'lessened', 'regular', 'medium', 'big', 'biggest'];
const COLORS: IconProps['color'][] = [undefined, 'gray', 'dark-gray', 'blue-gray', 'primary', 'error', 'disabled'];

export const Sizes = () => SIZES.map((size) => <Icon key={size} icon="videocam" size={size} />);

/**
 * The colour `undefined` stands for an icon without a colour modifier and needs a key of its own.
 */
export const Colors = () => COLORS.map((color) => <Icon key={color ?? ''} icon="mic" color={color} />);

export const Outlined = () => (
  <>
    <Icon icon="chat" />
    <Icon icon="chat" isOutlined />
  </>
);

/**
 * Taken from the object itself, so a new drawing shows up here unasked.
 */
export const OwnDrawings = () => Object.keys(CustomSvgIcons).map((name) => <Icon key={name} icon={name} />);

export const WithTooltip = () => <Icon icon="info" tooltip="Only moderators see this" />;
