/*
 * Stories for the text components side by side: types and colours of `Text`, the headings, and
 * long texts that wrap or are cut.
 */
import { Icon } from '../../icons/Icon/Icon';
import { Caption } from '../Caption/Caption';
import { Heading, type HeadingProps } from '../Heading/Heading';
import { TextEllipsis } from '../TextEllipsis/TextEllipsis';
import { Text, type TextProps } from './Text';

const TYPES: TextProps['type'][] = ['heading-secondary', 'body1', 'normal', 'small', 'smallest'];
/**
 * Undefined stands for the default colour. Its story is labelled "primary" and has an empty string
 * as its key.
 */
const COLORS: TextProps['color'][] = [undefined, 'hint', 'on-secondary', 'error', 'green'];
const HEADINGS: HeadingProps['type'][] = ['headline5', 'headline6', 'subtitle1', 'body2'];
/**
 * Has to need more than two lines at 240 pixels, or the cuts in `Cut` wouldn't show.
 */
const LONG = 'The conference goes on without you until its moderator ends it, or the last participant has left it.';

export const Types = () =>
  TYPES.map((type) => (
    <Text key={type} type={type}>
      {type}
    </Text>
  ));

export const Colors = () =>
  COLORS.map((color) => (
    <Text key={color ?? ''} color={color}>
      {color ?? 'primary'}
    </Text>
  ));

/**
 * The widget heading stands outside the list because it alone has an icon.
 */
export const Headings = () => (
  <>
    {HEADINGS.map((type) => (
      <Heading key={type} type={type}>
        {type}
      </Heading>
    ))}
    <Heading type="widget" icon={<Icon icon="event" size="lessened" />}>
      Today
    </Heading>
  </>
);

/**
 * The same text three times: wrapped in full, cut after one line, and cut after two.
 */
export const Cut = () => (
  <div style={{ display: 'grid', gap: 8, width: 240 }}>
    <Caption nowrap={false}>{LONG}</Caption>
    <TextEllipsis lineClamp={1}>{LONG}</TextEllipsis>
    <TextEllipsis lineClamp={2}>{LONG}</TextEllipsis>
  </div>
);
