export { Caption, type CaptionProps } from './Caption/Caption';
export { Heading, type HeadingProps } from './Heading/Heading';
export { Text, type TextProps } from './Text/Text';
export { TextEllipsis, type TextEllipsisProps } from './TextEllipsis/TextEllipsis';
