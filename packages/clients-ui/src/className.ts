import type { BemModifiers } from '@pelora/utils';

/** Further classes, handed in by the owner. */
export type ClassMix = string | readonly string[] | undefined;

function toClassText(base: string, modifiers: BemModifiers = {}, mix: ClassMix = ''): string {
  const classes = [base];
  for (const [name, value] of Object.entries(modifiers))
    if (value) classes.push(value === true ? `${base}--${name}` : `${base}--${name}-${value as string | number}`);
  return classes.concat(mix).filter(Boolean).join(' ');
}

/**
 * The class names of one component, made once when its module loads:
 *
 *     const card = createBlock('card');
 *     card({ active: true, size: 'big' })         "card card--active card--size-big"
 *     card.element('title')                       "card__title"
 *     card.element('title', { centered: true })   "card__title card__title--centered"
 *     card.element(['text', 'link'])              "card__text__link"
 */
export function createBlock(name: string) {
  const block = (modifiers?: BemModifiers, mix?: ClassMix) => toClassText(name, modifiers, mix);
  const element = (elements: string | readonly string[], modifiers?: BemModifiers, mix?: ClassMix) =>
    toClassText([name].concat(elements).join('__'), modifiers, mix);
  return Object.assign(block, { element });
}
