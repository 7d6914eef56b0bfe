/*
 * Shows three rows with different parts: both lower texts and a button, the tertiary text with a
 * tooltip, and a disabled row with the secondary text. Only the first has the separator, since it
 * alone has both texts.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { UserAvatar } from '../../people/UserAvatar/UserAvatar';
import { List } from '../List/List';
import { ListItemAvatar } from './ListItemAvatar';

export const Texts = () => (
  <div style={{ width: 340 }}>
    <List>
      <ListItemAvatar
        graphic={<UserAvatar status="inCall">AL</UserAvatar>}
        secondaryText="1001"
        tertiaryText="Sales"
        meta={<IconButton icon="more_vert" title="More" size="medium-small" />}
      >
        Ann Lee
      </ListItemAvatar>
      <ListItemAvatar graphic={<UserAvatar>JD</UserAvatar>} tertiaryText="Support" tooltip="In the room since 10:45">
        Jan Dorn
      </ListItemAvatar>
      <ListItemAvatar disabled graphic={<UserAvatar>MK</UserAvatar>} secondaryText="1003">
        Maria Kern
      </ListItemAvatar>
    </List>
  </div>
);
