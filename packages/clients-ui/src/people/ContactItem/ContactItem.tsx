import './ContactItem.css';

import { isValidString, resolveGetBemMods } from '@pelora/utils';
import { memo } from 'react';

import { createBlock } from '../../className';
import { isClickInside } from '../../clicks';
import { ContactItemContent, type ContactItemContentProps } from './ContactItemContent';
import { ContactItemTooltip } from './ContactItemTooltip';

export type ContactItemProps = ContactItemContentProps & {
  /** The id of the contact. */
  dataUuid?: string;
  tooltip?: string;
  /** For a row that stands in a dialog. */
  inModal?: boolean;
  /** Leaves the additional information beside the name. */
  nearby?: boolean;
  onClick: (contact: { uuid: string | undefined }) => void;
};

const block = createBlock('contact-item');
const getModifiers = resolveGetBemMods<ContactItemProps>({ settings: ['nearby'] });

/** The row of a contact, with the whole row to click on. In a long list, give all rows the same `onClick`. */
export const ContactItem = memo(function ContactItem({
  dataUuid,
  tooltip,
  inModal,
  nearby,
  onClick,
  ...content
}: ContactItemProps) {
  const row = <ContactItemContent {...content} />;
  return (
    <div
      className={block(getModifiers({ nearby }))}
      data-uuid={dataUuid}
      onClick={(event) => {
        if (isClickInside(event)) onClick({ uuid: dataUuid });
      }}
    >
      {isValidString(tooltip) ? <ContactItemTooltip anchor={row} tooltip={tooltip} inModal={inModal} /> : row}
    </div>
  );
});
