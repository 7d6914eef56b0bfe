/*
 * Draws a caption with its value below, as plain markup without state.
 */
import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

type ContactAdditionalInfoItemProps = { title?: ReactNode; value: string; underlined?: boolean; bold?: boolean };

const block = createBlock('contact-additional-info-item');
/**
 * `title` and `value` are taken out before the rest goes in, so `look` carries just the two flags.
 * Left undefined, both give a plain line.
 */
const getModifiers = resolveGetBemMods<ContactAdditionalInfoItemProps>({ settings: ['underlined', 'bold'] });

/** One more line of a contact's card, under its caption. */
export function ContactAdditionalInfoItem({ title, value, ...look }: ContactAdditionalInfoItemProps) {
  return (
    <div className={block(getModifiers(look))}>
      <div className={block.element('title')}>{title}</div>
      <div className={block.element('value')}>{value}</div>
    </div>
  );
}
