/*
 * Lists the user's groups with a search, and lets a group be opened or called from its row.
 * GroupsPanel takes the groups from the store, has usePage filter them by name and passes on the
 * part to show. GroupsList draws the rows and sends clicks to the navigation or to the group call.
 */
import { Icon, IconButton, List, ListItem } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import { ContactLoaderLine, Page, panelBlock, SearchField, useFilter, usePage } from '../lists/listParts';
import { TogglerContactsAndGroups } from '../panels/TogglerContactsAndGroups';
import type { WithPorts } from '../ports';
import type { ContactsGroup } from '../records/ContactsGroup';

/**
 * An observer of its own, since it is here that the fields of the groups are read: a new name or
 * size redraws the list without the panel around it.
 */
const GroupsList = observer(function GroupsList({ ports, groups }: WithPorts & { groups: readonly ContactsGroup[] }) {
  const formatMessage = useMessages();
  // The call button is there only for users who may make group calls, and stays disabled until the
  // contacts are synced and the user is registered. It passes the numbers of the members, from
  // which the call form makes its first selection.
  return (
    <List dense>
      {groups.map(({ uuid, name, size, contactsList }) => (
        <ListItem
          key={uuid}
          avatarList
          showMetaOnHover
          graphic={<Icon icon="supervised_user_circle" />}
          secondaryText={formatMessage(messagesDescriptors.participantsCount, { count: size })}
          meta={
            ports.hasAllowGroupCall() && (
              <IconButton
                icon="phone_enabled"
                size="medium-small"
                title={formatMessage(messagesDescriptors.call)}
                disabled={!ports.contactsStore.isSynced || !ports.isRegisteredUser()}
                onClick={() => ports.navigateToGroupCall(contactsList.map(({ number }) => number))}
              />
            )
          }
          onClick={() => ports.navigation.toDetailGroup({ uuid })}
        >
          {name}
        </ListItem>
      ))}
    </List>
  );
});

export const GroupsPanel = observer(function GroupsPanel({ ports }: WithPorts) {
  const { contactsStore } = ports;
  // True when there are no groups at all, as opposed to none that match the search. It switches
  // the search off and is the condition for the message about empty groups.
  const { isEmptyUserGroups } = contactsStore;
  const [filter, setFilter] = useFilter(isEmptyUserGroups);
  // Groups are searched by name alone, so typing a member's name or number does not find the
  // group.
  const page = usePage(contactsStore.userGroups, ['name'], filter);
  return (
    <>
      <div className={panelBlock.element('head')}>
        <TogglerContactsAndGroups ports={ports} />
        <SearchField
          value={filter}
          onChange={setFilter}
          placeholder={messagesDescriptors.searchAmongGroups}
          disabled={isEmptyUserGroups}
          failure={contactsStore.isFailed && messagesDescriptors.failedToFetch}
        >
          <ContactLoaderLine contactsStore={contactsStore} />
        </SearchField>
      </div>
      <Page page={page} emptyMessage={isEmptyUserGroups && messagesDescriptors.emptyGroups}>
        <GroupsList ports={ports} groups={page.shown} />
      </Page>
    </>
  );
});
