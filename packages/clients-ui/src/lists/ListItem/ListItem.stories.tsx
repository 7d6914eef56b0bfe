/*
 * Shows the same row in five surroundings: people with avatars, settings, a popup menu, figures to
 * read, and responsive tiles. The looks are chosen by props on each row, since `List` styles only
 * its own element and hands nothing down.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { Badge } from '../../cards/Badge/Badge';
import { Icon } from '../../icons/Icon/Icon';
import { MenuPanel } from '../../menus/MenuPanel/MenuPanel';
import { UserAvatar } from '../../people/UserAvatar/UserAvatar';
import { List } from '../List/List';
import { ListItem } from './ListItem';

/**
 * Does nothing when called, yet changes the markup: a row with a handler that isn't readonly gets
 * a button the keyboard can reach, in place of a plain span.
 */
const ignore = () => {};
const column = { width: 340 };

/**
 * Sets a plain, a selected, a marked and a disabled row below one another. The long second name
 * shows what `avatarList` does with a text too wide for the 340 px column.
 */
export const People = () => (
  <div style={column}>
    <List>
      <ListItem
        avatarList
        graphic={<UserAvatar status="online">AL</UserAvatar>}
        secondaryText="1001"
        action={<IconButton icon="call" title="Call Ann Lee" size="medium" />}
        onClick={ignore}
      >
        Ann Lee
      </ListItem>
      <ListItem avatarList selected graphic={<UserAvatar>JD</UserAvatar>} secondaryText="1002" onClick={ignore}>
        Johannes Maximilian von Dornberg-Hohenstein
      </ListItem>
      <ListItem
        avatarList
        marked
        graphic={<UserAvatar status="dnd">MK</UserAvatar>}
        secondaryText="1003"
        meta="10:45"
        onClick={ignore}
      >
        Maria Kern
      </ListItem>
      <ListItem avatarList disabled graphic={<UserAvatar>OB</UserAvatar>} secondaryText="1004" onClick={ignore}>
        Ole Berg
      </ListItem>
    </List>
  </div>
);

/**
 * `withLine` is set on the rows but the last. The count comes in as `badge`, which the row places
 * before its icon, each in a `graphic` element of its own.
 */
export const Settings = () => (
  <div style={column}>
    <List compact>
      <ListItem withLine secondaryText="Ann Lee" meta={<Icon icon="chevron_right" />} onClick={ignore}>
        Your name
      </ListItem>
      <ListItem withLine graphic={<Icon icon="headset" />} meta="Built-in" onClick={ignore}>
        Speakers
      </ListItem>
      <ListItem graphic={<Icon icon="notifications" />} badge={<Badge>3</Badge>} onClick={ignore}>
        Notifications
      </ListItem>
    </List>
  </div>
);

/**
 * Every row repeats `variant="popup"`, as neither the panel nor the list sets it for them. The
 * disabled row keeps its handler, but its clicks don't get there.
 */
export const InMenu = () => (
  <MenuPanel open>
    <List compact>
      <ListItem variant="popup" graphic={<Icon icon="edit" size="lessened" />} onClick={ignore}>
        Rename
      </ListItem>
      <ListItem variant="popup" divider graphic={<Icon icon="link" size="lessened" />} meta="Ctrl+L" onClick={ignore}>
        Copy the link
      </ListItem>
      <ListItem variant="popup" disabled graphic={<Icon icon="lock" size="lessened" />} onClick={ignore}>
        Lock the room
      </ListItem>
      <ListItem variant="popup" textColor="red" graphic={<Icon icon="delete" size="lessened" />} onClick={ignore}>
        Remove
      </ListItem>
    </List>
  </MenuPanel>
);

/**
 * Readonly rows render neither the button nor the span for clicks, so Tab finds nothing to stop at
 * here. The units are part of the strings; the row formats nothing.
 */
export const ToRead = () => (
  <div style={column}>
    <List compact>
      <ListItem readonly variant="statistics" secondaryText="1280 × 720">
        Resolution
      </ListItem>
      <ListItem readonly variant="statistics" secondaryText="30">
        Frames per second
      </ListItem>
      <ListItem readonly variant="statistics" secondaryText="2,146 kbit/s">
        Bitrate
      </ListItem>
    </List>
  </div>
);

/**
 * `theme` is set on the list and on each tile, as the two don't share it. The names serve as keys
 * and so have to differ.
 */
export const Tiles = () => (
  <div style={{ width: '100%' }}>
    <List theme="responsive">
      {['Weekly meeting', 'Design', 'Sales'].map((name) => (
        <ListItem key={name} theme="responsive" spacious graphic={<Icon icon="groups" />} onClick={ignore}>
          {name}
        </ListItem>
      ))}
    </List>
  </div>
);
