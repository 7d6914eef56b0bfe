/*
 * Draws a contact as a list item with a checkbox. The selection belongs to the owner: the row asks
 * `hasSelected` while it renders and reports a click through `onToggle`.
 */
import './SelectableContactListItem.css';

import { getInitialsFromName } from '@pelora/utils';
import { observer } from 'mobx-react-lite';

import { Checkbox } from '../../controls/Checkbox/Checkbox';
import { ListItem } from '../../lists/ListItem/ListItem';
import { useVisibilityRegister } from '../../lists/VisibilityProvider/VisibilityProvider';
import type { ContactStatus } from '../ContactItem/ContactItemContent';
import { UserAvatar } from '../UserAvatar/UserAvatar';

export type SelectableContactListItemProps = {
  id: string;
  /** May be part of a store: it is read where it is shown. */
  item: { number: string; name: string; status?: ContactStatus };
  /**
   * Called during the observed render, so if it reads a MobX store, the row renders again when
   * that selection changes.
   */
  hasSelected: (id: string) => boolean;
  onToggle: (id: string) => void;
};

/** A contact that a click selects, or takes out of the selection. */
export const SelectableContactListItem = observer(function SelectableContactListItem({
  id,
  item: { number, name, status },
  hasSelected,
  onToggle,
}: SelectableContactListItemProps) {
  // The checkbox is only a picture of the state: it is disabled and hidden from assistive
  // technology. The click is taken by the whole item, which also carries the state as `pressed`.
  return (
    <ListItem
      ref={useVisibilityRegister(number)}
      avatarList
      graphic={<UserAvatar status={status}>{getInitialsFromName(name) || undefined}</UserAvatar>}
      secondaryText={number}
      meta={
        <div className="selectable-contact-mark" aria-hidden>
          <Checkbox disabled alignment="right" checked={hasSelected(id)} title={name} />
        </div>
      }
      pressed={hasSelected(id)}
      onClick={() => onToggle(id)}
    >
      {name}
    </ListItem>
  );
});
