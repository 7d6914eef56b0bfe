import './theme';

export * from './accordions';
export * from './blocks';
export * from './buttons';
export * from './cards';
export { type ClassMix, createBlock } from './className';
export * from './controls';
export * from './fields';
export * from './helpers';
export * from './icons';
export * from './menus';
export * from './people';
export * from './progress';
export * from './text';
export * from './translations';
