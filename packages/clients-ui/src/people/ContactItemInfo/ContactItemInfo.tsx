/*
 * Draws a contact's card in two parts: avatar, name, number and buttons above, and the extra lines
 * below. `ContactItemInfo` chooses the layout and decides which extra lines there are, while
 * `ContactItemInfoContent` fills the upper part. Optional parts that are missing leave no empty
 * element behind.
 */
import './ContactItemInfo.css';

import { getInitialsFromName, resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import type { ContactStatus } from '../ContactItem/ContactItemContent';
import { UserAvatar } from '../UserAvatar/UserAvatar';
import { ContactAdditionalInfoItem } from './ContactAdditionalInfoItem';

export type ContactRow = {
  name: string;
  number: string;
  status: ContactStatus;
  email?: string;
  /** Whatever else the address book says. */
  arbitraryData?: string;
  /** Stands before the name. */
  abbr?: string;
};

export type ContactItemInfoProps = {
  contact: ContactRow;
  emailTitle?: ReactNode;
  arbitraryTitle?: ReactNode;
  buttons?: ReactNode;
  /**
   * Goes into the class name of the whole card, not of the buttons, so it is up to the styles to
   * arrange them.
   */
  buttonsDirection?: 'row' | 'column';
};

const block = createBlock('contact-item-info');
const getModifiers = resolveGetBemMods<ContactItemInfoProps>({ values: ['buttonsDirection'] });

function ContactItemInfoContent({ contact, buttons }: Pick<ContactItemInfoProps, 'contact' | 'buttons'>) {
  const { name, number, status, abbr } = contact;
  // A name that gives no initials leaves out the whole avatar. The contact's status then isn't
  // shown either, since the avatar is the only place it appears.
  const initials = getInitialsFromName(name);
  return (
    <div className={block.element('content')}>
      {initials && (
        <div className={block.element('avatar')}>
          <UserAvatar size="medium" status={status}>
            {initials}
          </UserAvatar>
        </div>
      )}
      <div className={block.element('info')}>
        {abbr && <div className={block.element('meta')}>{abbr}</div>}
        <div className={block.element('name')}>{name}</div>
        <div className={block.element('number')}>{number}</div>
      </div>
      {buttons && <div className={block.element('buttons')}>{buttons}</div>}
    </div>
  );
}

/** The card of a contact. */
export function ContactItemInfo({
  contact,
  emailTitle,
  arbitraryTitle,
  buttons,
  buttonsDirection = 'row',
}: ContactItemInfoProps) {
  // The lower part exists only if at least one of the two is filled. The underline parts the
  // e-mail from a line that follows: with both filled the e-mail is bold and underlined, alone it
  // is just bold, and `arbitraryData` alone has neither.
  const { email, arbitraryData } = contact;
  return (
    <div className={block(getModifiers({ buttonsDirection }))}>
      <div className={block.element('content-wrapper')}>
        <ContactItemInfoContent contact={contact} buttons={buttons} />
      </div>
      {(email || arbitraryData) && (
        <div className={block.element('additional-content')}>
          {email && (
            <ContactAdditionalInfoItem bold underlined={Boolean(arbitraryData)} title={emailTitle} value={email} />
          )}
          {arbitraryData && <ContactAdditionalInfoItem title={arbitraryTitle} value={arbitraryData} />}
        </div>
      )}
    </div>
  );
}
