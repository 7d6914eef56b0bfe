/*
 * Draws one row for each profile that createConnectionProfilesList derives, and a last row that
 * leads to adding one. The rows are read while rendering, so the observer follows changes of the
 * settings and of the user connection. Clicks go back either to the settings, to switch profiles,
 * or to the navigation ports.
 */
import './ConnectionProfilesList.css';

import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { CircularProgress, Icon, IconButton, List, ListItem, useFormatMessage } from '@pelora/clients-ui';
import { messagesDescriptors, uiMessagesDescriptors } from '@pelora/translations';

import { useMessages } from '../../shared';
import {
  createConnectionProfilesList,
  type ConnectionProfileListItem,
  type ConnectionProfilesListPorts,
} from './createConnectionProfilesList';

/**
 * Without a connection, as for a profile that isn't current, the mark falls through to the empty
 * span.
 */
function ConnectionMark({ connection }: Pick<ConnectionProfileListItem, 'connection'>) {
  const formatUiMessage = useFormatMessage();
  const formatMessage = useMessages();
  if (connection === 'inTransition') return <CircularProgress active size="small" />;
  if (connection === 'connected')
    return <Icon icon="done" color="primary" title={formatMessage(messagesDescriptors.accountIsConnected)} />;
  if (connection === 'disconnected')
    return <Icon icon="error_outline" color="error" title={formatUiMessage(uiMessagesDescriptors.disconnected)} />;
  // Keeps the names in one line.
  return <span className="connection-profiles-list__no-mark" />;
}

/** A click on a row makes that profile the current one; its arrow opens the form. */
export const ConnectionProfilesList = observer(function ConnectionProfilesList(ports: ConnectionProfilesListPorts) {
  const formatUiMessage = useFormatMessage();
  const formatMessage = useMessages();
  // The list is created once, with the stores of the first render; others passed later would be
  // ignored. The navigation callbacks are taken from the props at each render.
  const [list] = useState(() => createConnectionProfilesList(ports));
  // The connected row is read-only, and so is a current guest profile, which counts as connected.
  // A current profile that is disconnected can still be clicked.
  return (
    <List compact>
      {list.getProfiles().map(({ uuid, profileName, connection }) => (
        <ListItem
          key={uuid}
          readonly={connection === 'connected'}
          graphic={<ConnectionMark connection={connection} />}
          action={
            <IconButton
              icon="navigate_next"
              size="medium"
              title={`${formatMessage(messagesDescriptors.edit)}: ${profileName}`}
              onClick={() => ports.navigateToEditProfile(uuid)}
            />
          }
          onClick={() => list.setCurrentProfile(uuid)}
        >
          {profileName}
        </ListItem>
      ))}
      <ListItem textColor="blue" graphic={<Icon icon="add" color="primary" />} onClick={ports.navigateToAddProfile}>
        {formatUiMessage(uiMessagesDescriptors.addConnectionProfile)}
      </ListItem>
    </List>
  );
});
