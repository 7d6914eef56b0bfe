/*
 * Shows the user's name as a row that leads to its edit screen, with the avatar uploader below. It
 * keeps no state of its own: the name, the route and the uploader come through props, and the
 * observer redraws the row when observables behind them change.
 */
import { Icon, IndentationContainer, List, ListItem } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { type NavigationStore, routes } from '../../navigation';
import { useMessages } from '../../shared';

type UserSettingsFormProps = {
  /** Under which others see the user. */
  getOwnName: () => string;
  navigationStore: NavigationStore;
  toEditDisplayNameUserSettings: () => void;
  /**
   * Comes as a finished node, so the form needs no knowledge of media devices.
   */
  avatarUploader: ReactNode;
};

/** What others know the user by: the name, and the picture that stands in for the camera. */
export const UserSettingsForm = observer(function UserSettingsForm({
  getOwnName,
  navigationStore,
  toEditDisplayNameUserSettings,
  avatarUploader,
}: UserSettingsFormProps) {
  const formatMessage = useMessages();
  // A route that isn't found counts as not accessible, which disables the row.
  const route = navigationStore.getRouteById(routes.EDIT_DISPLAY_NAME_USER_SETTINGS_ROUTE.id);
  return (
    <>
      <List compact>
        <ListItem
          withLine
          disabled={!route?.isAccessible}
          secondaryText={getOwnName()}
          meta={<Icon icon="chevron_right" />}
          onClick={toEditDisplayNameUserSettings}
        >
          {formatMessage(texts.displayName)}
        </ListItem>
      </List>
      <IndentationContainer>{avatarUploader}</IndentationContainer>
    </>
  );
});
