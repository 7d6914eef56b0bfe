export { Badge, type BadgeProps } from './Badge/Badge';
export { BlockInfo, type BlockInfoProps } from './BlockInfo/BlockInfo';
export { BlockInfoCall, type BlockInfoCallProps } from './BlockInfoCall/BlockInfoCall';
export { Card, type CardProps } from './Card/Card';
export { CardList, type CardListProps } from './Card/CardList';
export { Chip, type ChipProps } from './Chip/Chip';
export { Image, type ImageProps, ImageSize } from './Image/Image';
