/*
 * Draws the inside of a contact's row: the status dot, name and number, and the optional parts at
 * the end. It has no click handler of its own, so clicks bubble up to whatever holds it.
 */
import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useId } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';
import { type Presence, Status } from '../Status/Status';

/**
 * `Extract` keeps only names that `Presence` has, so one that is renamed there drops out of this
 * type.
 */
export type ContactStatus = Extract<Presence, 'offline' | 'registered' | 'inCall' | 'dnd'>;

export type ContactItemContentProps = {
  name?: string;
  number?: string;
  status?: ContactStatus;
  additionalInfo?: ReactNode;
  /** Appears under the pointer, usually a button. */
  hoverContent?: ReactNode;
};

const block = createBlock('contact-item');
/**
 * Builds on the class of the row's `status` element, so that this element can take modifiers of
 * its own.
 */
const statusBlock = createBlock(block.element('status'));
const getStatusModifiers = resolveGetBemMods<{ status: ContactStatus }>({ values: ['status'] });

/**
 * A contact without a status is shown as offline.
 */
function ContactStatusDot({ status = 'offline' }: { status?: ContactStatus }) {
  return (
    <div className={statusBlock(getStatusModifiers({ status }))}>
      <Status status={status} />
    </div>
  );
}

export function ContactItemContent({ name, number, status, additionalInfo, hoverContent }: ContactItemContentProps) {
  // Differs for each row, so the empty button is named by the name and number of its own row, such
  // as "Ann Lee 1001", and not by those of another.
  const nameId = useId();
  return (
    <div className={block.element('content')}>
      {/* The keyboard's way in: its click is the row's, too. */}
      <button type="button" className={block.element('ripple')} aria-labelledby={nameId} />
      <ContactStatusDot status={status} />
      <div className={block.element('name-content')} id={nameId}>
        <div className={block.element('name')}>{name}</div>
        <div className={block.element('number')}>{number}</div>
      </div>
      {hasContent(hoverContent) && <div className={block.element('hover-content')}>{hoverContent}</div>}
      {hasContent(additionalInfo) && <div className={block.element('additional-info')}>{additionalInfo}</div>}
    </div>
  );
}
