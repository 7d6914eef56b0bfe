/*
 * Renders an img whose class name carries size and rounding.
 */
import './Image.css';

import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';

/**
 * ImageProps takes its sizes from the keys, so a new entry widens the prop by itself. Key and
 * value must stay equal for ImageSize.fit to be accepted as a size.
 */
export const ImageSize = {
  responsive: 'responsive',
  fit: 'fit',
  contain: 'contain',
  circle: 'circle',
  small: 'small',
} as const;

export type ImageProps = {
  src?: string;
  alt?: string;
  width?: number | string;
  height?: number | string;
  size?: keyof typeof ImageSize;
  rounded?: boolean;
};

const block = createBlock('image');
const getModifiers = resolveGetBemMods<ImageProps>({ settings: ['rounded'], values: ['size'] });

/**
 * Width and height go to the attributes of the img, where a bare number counts as pixels; they
 * take no part in the class name.
 */
export function Image({ src, alt = '', width, height, size, rounded }: ImageProps) {
  return <img className={block(getModifiers({ rounded, size }))} src={src} alt={alt} width={width} height={height} />;
}
