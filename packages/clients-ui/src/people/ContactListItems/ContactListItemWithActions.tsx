/*
 * Draws a contact as a list item with a button that opens its menu. The row holds the menu's open
 * state, and both the menu and the wrapped actions change it. What the menu offers comes from the
 * owner through `renderActionsList`.
 */
import { getInitialsFromName } from '@pelora/utils';
import { type ReactNode, useState } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { ListItemAvatar } from '../../lists/ListItemAvatar/ListItemAvatar';
import { useVisibilityRegister } from '../../lists/VisibilityProvider/VisibilityProvider';
import { Menu } from '../../menus/Menu/Menu';
import { DoubleParagraph } from '../../text/DoubleParagraph/DoubleParagraph';
import { useLabels } from '../../translations/labels';
import type { ContactStatus } from '../ContactItem/ContactItemContent';
import { UserAvatar } from '../UserAvatar/UserAvatar';

export type ContactListItemWithActionsProps = {
  /**
   * Shown as the second line, and also the key under which the row registers its visibility.
   */
  number: string;
  displayName: string;
  status?: ContactStatus;
  /** The items of the row's menu. Whatever they do goes through `wrapAction`, which then closes the menu. */
  renderActionsList: (wrapAction: (action: () => void) => () => void) => ReactNode;
};

/** A contact with a menu of what can be done. It may stand in a dialog. */
export function ContactListItemWithActions({
  number,
  displayName,
  status,
  renderActionsList,
}: ContactListItemWithActionsProps) {
  const labels = useLabels();
  // Kept here and not in the menu, so that a wrapped action can close it. Each row has its own
  // state, so closing one menu doesn't touch another's.
  const [isOpen, setIsOpen] = useState(false);
  // Initials that come out empty are turned into undefined, so that the avatar gets no child at
  // all.
  return (
    <ListItemAvatar
      ref={useVisibilityRegister(number)}
      graphic={<UserAvatar status={status}>{getInitialsFromName(displayName) || undefined}</UserAvatar>}
      secondaryText={<DoubleParagraph header={number} />}
      meta={
        <Menu
          inModal
          parentOpen={isOpen}
          setParentOpen={setIsOpen}
          renderAnchor={({ isActive, toggle }) => (
            <IconButton
              icon="more_vert"
              color="gray"
              size="medium-small"
              title={labels.actions}
              active={isActive}
              onClick={toggle}
            />
          )}
        >
          {renderActionsList((action) => () => {
            // Runs before the menu closes. If it throws, the menu stays open; if it starts
            // something asynchronous, the menu closes without waiting for it.
            action();
            setIsOpen(false);
          })}
        </Menu>
      }
    >
      {displayName}
    </ListItemAvatar>
  );
}
