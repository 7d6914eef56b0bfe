/*
 * Draws the account button and the menu it opens. What the menu shows is read through the getters
 * in the props during the render, so the observer redraws when observables behind them change; its
 * only own state is whether it is open. Entries that have nothing to offer stay in place but are
 * disabled.
 */
import './AccountNavigationMenu.css';

import { Badge, Icon, List, ListItem, Menu, NavButton } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';

import { formatBadgeCount, useMessages } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';

export type AccountNavigationMenuProps = {
  /**
   * An element, not a component: the same one is placed in the button and in the menu's first
   * entry.
   */
  UserAvatar: ReactNode;
  getUsername(): string;
  getConnectionInfo(): string;
  getNotificationsCount(): number;
  /**
   * Governs two entries at once, the user's own at the top and the change of profile.
   */
  hasAvailableSettingsConnectionProfiles(): boolean;
  hasAvailableSettings(): boolean;
  hasAvailableNotifications(): boolean;
  activateSettingsConnectionProfiles(): void;
  activateSettingsEditOrAddCurrentConnectionProfile(): void;
  activateSettings(): void;
  activateNotifications(): void;
  onStartFullTour(): void;
};

export const AccountNavigationMenu = observer(function AccountNavigationMenu(props: AccountNavigationMenuProps) {
  const formatMessage = useMessages();
  const [isOpen, setIsOpen] = useState(false);
  const hasProfiles = props.hasAvailableSettingsConnectionProfiles();
  // A falsy result is handed to `meta` in place of a badge, so it has to be a value React draws as
  // nothing, such as `undefined` or an empty string; the number 0 would appear as text.
  const count = formatBadgeCount(props.getNotificationsCount());

  // Returns a handler, so calling it in the markup runs nothing yet. The action is called as a
  // plain function, so a method that depends on `this` must be bound before it is passed in.
  const choose = (action: () => void) => () => {
    setIsOpen(false);
    action();
  };
  // The handler doesn't check `isEnabled` itself; it relies on `disabled` to keep clicks away. An
  // enabled icon gets no colour and so keeps its default.
  const entry = (icon: string, isEnabled: boolean, action: () => void) => ({
    graphic: <Icon icon={icon} isOutlined color={isEnabled ? undefined : 'disabled'} />,
    disabled: !isEnabled,
    onClick: choose(action),
  });

  return (
    <Menu
      testid={TOUR_TEST_IDS.layout.accountMenu}
      parentOpen={isOpen}
      setParentOpen={setIsOpen}
      placement="right-end"
      offsetAlong={12}
      isFlip={false}
      renderAnchor={({ toggle }) => (
        <NavButton
          testid={TOUR_TEST_IDS.layout.accountMenuAnchor}
          label={formatMessage(texts.featureTourAccountMenuTitle)}
          content={props.UserAvatar}
          onClick={toggle}
        />
      )}
    >
      <div className="account-menu">
        <List compact>
          <ListItem
            avatarList
            divider
            graphic={props.UserAvatar}
            secondaryText={props.getConnectionInfo()}
            disabled={!hasProfiles}
            onClick={choose(props.activateSettingsEditOrAddCurrentConnectionProfile)}
          >
            {props.getUsername()}
          </ListItem>
          <ListItem
            testid={TOUR_TEST_IDS.layout.changeProfileEntry}
            {...entry('swap_horiz', hasProfiles, props.activateSettingsConnectionProfiles)}
          >
            {formatMessage(texts.changeProfile)}
          </ListItem>
          <ListItem
            {...entry('notifications', props.hasAvailableNotifications(), props.activateNotifications)}
            meta={
              count && (
                <Badge square size="small" color="light">
                  {count}
                </Badge>
              )
            }
          >
            {formatMessage(texts.notifications)}
          </ListItem>
          <ListItem {...entry('settings', props.hasAvailableSettings(), props.activateSettings)}>
            {formatMessage(texts.settings)}
          </ListItem>
          <ListItem {...entry('help', true, props.onStartFullTour)}>{formatMessage(texts.featureTourHelp)}</ListItem>
        </List>
      </div>
    </Menu>
  );
});
