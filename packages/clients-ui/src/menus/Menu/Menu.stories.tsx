/*
 * Stories that show the menu family in two ways: driven by anchors that open and close them, and
 * as bare panels without open state or positioning. The same list fills the panels that hold
 * actions.
 */
import { Button } from '../../buttons/Button/Button';
import { IconButton } from '../../buttons/IconButton/IconButton';
import { List } from '../../lists/List/List';
import { ListItem } from '../../lists/ListItem/ListItem';
import { HoverMenu } from '../HoverMenu/HoverMenu';
import { MenuPanel } from '../MenuPanel/MenuPanel';
import { ToggleMenu } from '../ToggleMenu/ToggleMenu';
import { Menu } from './Menu';

/**
 * One element serves several menus and a panel at once, since React mounts a separate copy at each
 * place. The empty handlers leave a menu open after a click.
 */
const items = (
  <List compact>
    <ListItem variant="popup" onClick={() => {}}>
      Rename
    </ListItem>
    <ListItem variant="popup" textColor="red" onClick={() => {}}>
      Remove
    </ListItem>
  </List>
);

export const Menus = () => (
  <>
    <Menu
      offsetAlong={4}
      renderAnchor={({ isActive, toggle }) => (
        <IconButton icon="more_vert" title="More" active={isActive} onClick={toggle} />
      )}
    >
      {items}
    </Menu>
    <ToggleMenu
      offsetAlong={4}
      renderAnchor={({ isActive, toggle }) => (
        <Button active={isActive} onClick={toggle}>
          In place
        </Button>
      )}
    >
      {items}
    </ToggleMenu>
    <HoverMenu placement="right" theme="tooltip" offsetMain={8} renderAnchor={() => <span>Point at me</span>}>
      ann.lee@example.org
    </HoverMenu>
  </>
);

/**
 * `open` has to be passed, because `MenuPanel` takes it as false by default.
 */
export const Panels = () => (
  <>
    <MenuPanel open>{items}</MenuPanel>
    <MenuPanel open theme="tooltip">
      A short explanation of the setting beside it
    </MenuPanel>
  </>
);
