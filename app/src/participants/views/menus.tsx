/*
 * The popup menus of the participants: for a row or group, and for the panel's header. Both kinds
 * stand on MoreMenu, which keeps whether it is open and hands its content a function to close it.
 * ActionsMenu draws entries given as data, while ParticipantsPanelMenu draws components that the
 * entries bring along, and createAddParticipantsEntry makes such an entry.
 */
import {
  createBlock,
  Icon,
  IconButton,
  type IconButtonProps,
  List,
  ListItem,
  Menu,
  useFormatMessage,
  useLabels,
} from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ComponentProps, type ReactNode, useState } from 'react';

import { useMessages } from '../../shared';
import type { ParticipantsMenuEntry, ParticipantsMenuItemProps } from '../contracts';
import type { MenuEntry, MenuSections } from '../moderation/menus';

const block = createBlock('participants-menu');

type MoreMenuProps = Pick<IconButtonProps, 'icon' | 'size'> &
  Pick<ComponentProps<typeof Menu>, 'placement' | 'inModal'> & { children: (close: () => void) => ReactNode };

/**
 * `children` is called only while the menu is open, so the entries are built at opening and
 * dropped at closing.
 */
function MoreMenu({ icon, size, children, ...menu }: MoreMenuProps) {
  const { actions } = useLabels();
  const [isOpen, setOpen] = useState(false);
  return (
    <Menu
      {...menu}
      parentOpen={isOpen}
      setParentOpen={setOpen}
      renderAnchor={({ isActive, toggle }) => (
        <IconButton icon={icon} size={size} title={actions} active={isActive} onClick={toggle} />
      )}
    >
      {isOpen && children(() => setOpen(false))}
    </Menu>
  );
}

function ParticipantMenuItem({ entry, closeMenu }: ParticipantsMenuItemProps & { entry: MenuEntry }) {
  const formatMessage = useFormatMessage();
  const run = () => {
    // Closing comes first, so the menu closes even if the command throws. An entry with
    // `keepsMenuOpen` stays in place for the next click.
    if (!entry.keepsMenuOpen) closeMenu();
    entry.onClick();
  };
  return (
    <ListItem
      variant="popup"
      disabled={entry.disabled}
      textColor={entry.isDangerous ? 'red' : undefined}
      graphic={<Icon icon={entry.icon} color={entry.isDangerous ? 'error' : 'gray'} />}
      onClick={run}
    >
      {formatMessage(entry.message)}
    </ListItem>
  );
}

/** The menu of a group, or that of one participant. */
export function ActionsMenu({
  sections,
  icon,
  isInsideModal,
}: {
  /**
   * A section can hold at most one entry with `keepsMenuOpen`, since all such entries get the same
   * React key. The others need different message ids within their section.
   */
  sections: MenuSections;
  icon: 'more_horiz' | 'more_vert';
  isInsideModal: boolean;
}) {
  return (
    <MoreMenu icon={icon} size="medium-small" placement="right-start" inModal={isInsideModal}>
      {(closeMenu) =>
        sections.map((section, index) => (
          <div key={index} className={block.element('section')}>
            <List dense>
              {section.map((entry) => (
                // A switch keeps the focus when its text changes.
                <ParticipantMenuItem
                  key={entry.keepsMenuOpen ? 'switch' : entry.message.id}
                  entry={entry}
                  closeMenu={closeMenu}
                />
              ))}
            </List>
          </div>
        ))
      }
    </MoreMenu>
  );
}

/** The menu in the header of a participants panel. */
export function ParticipantsPanelMenu({ entries }: { entries: readonly ParticipantsMenuEntry[] }) {
  // The dialogs stand beside the menu, not in it: its content is unmounted on closing, and a
  // dialog opened from an entry would go with it. Items and dialogs have their index as key, so
  // the entries should keep their order while shown.
  return (
    <>
      <MoreMenu icon="more_horiz" size="medium" placement="bottom-end">
        {(closeMenu) => (
          <List dense>
            {entries.map(({ Item }, index) => (
              <Item key={index} closeMenu={closeMenu} />
            ))}
          </List>
        )}
      </MoreMenu>
      {entries.map(({ Dialog }, index) => Dialog && <Dialog key={index} />)}
    </>
  );
}

/** The entry that leads to the contacts. */
export function createAddParticipantsEntry({
  hasAvailable,
  open,
}: {
  /**
   * Asked while the entry is drawn, inside an observer, so the entry comes and goes with the
   * observable values read here.
   */
  hasAvailable: () => boolean;
  open: () => void;
}): ParticipantsMenuEntry {
  // Each call of the factory makes a new component type. Call it once and keep the result, because
  // a call during render would make React mount the entry anew each time.
  const Item = observer(function AddParticipantsItem() {
    const formatMessage = useMessages();
    if (!hasAvailable()) return null;
    return (
      <ListItem variant="popup" graphic={<Icon icon="group_add" color="gray" />} onClick={open}>
        {formatMessage(messagesDescriptors.addParticipantsFromContacts)}
      </ListItem>
    );
  });
  // There is no `Dialog` here, and ParticipantsPanelMenu then draws none.
  return { Item };
}
