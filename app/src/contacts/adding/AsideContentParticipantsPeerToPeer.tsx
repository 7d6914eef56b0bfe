/*
 * Draws the side panel with the two parties of a peer-to-peer call, the user's own row first. The
 * parties are derived from the call on each render, and one that can't be determined gets no row.
 * The button that leads to adding people is there only if group calls are allowed.
 */
import { IconButton, List, ListItem, UserAvatar } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { getInitialsFromName } from '@pelora/utils';
import { observer } from 'mobx-react-lite';

import { AsideContent, useMessages } from '../../shared';
import type { WithPorts } from '../ports';
import { getPeerToPeerParties, type Party, type PeerToPeerPorts } from './peerToPeer';

function PartyRow({ party: { user, displayName = user, sipServerIp } }: { party: Party }) {
  return (
    <ListItem
      readonly
      avatarList
      graphic={<UserAvatar status="online">{getInitialsFromName(displayName)}</UserAvatar>}
      secondaryText={`${user}@${sipServerIp}`}
    >
      {displayName}
    </ListItem>
  );
}

export const AsideContentParticipantsPeerToPeer = observer(function AsideContentParticipantsPeerToPeer({
  ports: { navigation, hasAllowGroupCall },
  call,
}: WithPorts & { call: PeerToPeerPorts }) {
  const formatMessage = useMessages();
  const { own, peer } = getPeerToPeerParties(call);
  return (
    <AsideContent
      title={formatMessage(messagesDescriptors.participants)}
      isIndentationContainer={false}
      headerContent={
        hasAllowGroupCall() && (
          <IconButton
            icon="person_add"
            size="medium"
            title={formatMessage(messagesDescriptors.addParticipants)}
            onClick={navigation.toAddParticipantsPeerToPeer}
          />
        )
      }
      onClickClose={navigation.toHome}
    >
      <List dense>
        {own && <PartyRow party={own} />}
        {peer && <PartyRow party={peer} />}
      </List>
    </AsideContent>
  );
});
