/*
 * Shows one group with a searchable list of its members and, where group calls are allowed, a
 * button that calls them. The group is looked up by its uuid while rendering, so the screen
 * follows the store and gives way to GoHome once the group is gone. The menu at the top leads to
 * editing or deletes the group.
 */
import { Button, Heading, List } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { AsideMenu, SettingsScreen, useMessages } from '../../shared';
import { ContactsList } from '../lists/ContactsList';
import { NAME_AND_NUMBER, Page, panelBlock, SearchField, useFilter, usePage } from '../lists/listParts';
import { GoHome } from '../panels/GoHome';
import { MenuEntry } from '../panels/MenuEntry';
import type { EntityProps, WithPorts } from '../ports';

const GroupActionsMenu = observer(function GroupActionsMenu({
  ports: { contactsStore, navigation },
  uuid,
}: WithPorts & { uuid: string }) {
  // Both entries change the store in the end, so they wait until it is synced.
  const disabled = !contactsStore.isSynced;
  // Leaves the screen before the group goes. The other way round, this screen could render without
  // its group and put GoHome in its place.
  const remove = () => {
    navigation.toGroups();
    contactsStore.removeGroupById(uuid);
  };
  return (
    <AsideMenu>
      <List>
        <MenuEntry
          icon="edit"
          label={messagesDescriptors.editGroup}
          disabled={disabled}
          onClick={() => navigation.toEditGroup({ uuid })}
        />
        <MenuEntry icon="delete_forever" label={messagesDescriptors.deleteGroup} disabled={disabled} onClick={remove} />
      </List>
    </AsideMenu>
  );
});

export const GroupDetail = observer(function GroupDetail({ ports, uuid = '' }: EntityProps) {
  const { contactsStore, navigation } = ports;
  const formatMessage = useMessages();
  const group = contactsStore.getGroupById(uuid);
  // The empty list lets the hooks below run without a group too. React needs the same hooks in
  // each render, so the early return has to stay after them.
  const members = group?.contactsList ?? [];
  const [filter, setFilter] = useFilter(members.length === 0);
  const page = usePage(members, NAME_AND_NUMBER, filter);
  if (!group) return <GoHome ports={ports} />;

  // The call button takes its numbers from all members and not from the page shown, so a search
  // narrows the view but not the call. The list gets just the part that passes the filter.
  return (
    <SettingsScreen
      title={formatMessage(messagesDescriptors.groupInfo)}
      isIndentationContainer={false}
      action={<GroupActionsMenu ports={ports} uuid={uuid} />}
      onBack={navigation.toGroups}
    >
      {group.name && (
        <div className={panelBlock.element('block')}>
          <Heading centered type="headline6">
            {group.name}
          </Heading>
        </div>
      )}
      <SearchField
        value={filter}
        onChange={setFilter}
        placeholder={messagesDescriptors.searchAmongParticipants}
        disabled={group.isEmpty}
        failure={contactsStore.isFailed && messagesDescriptors.failedToFetch}
      />
      <Page page={page}>
        <ContactsList
          contacts={page.shown}
          isShowStatus={ports.isRegisteredUser()}
          isBusyOutgoingCall={ports.hasBusyOutgoingCall()}
          onClick={navigation.toContactInfo}
        />
      </Page>
      {ports.hasAllowGroupCall() && (
        <div className={`${panelBlock.element('block')} ${panelBlock.element('stack')}`}>
          <Button
            raised
            size="big"
            disabled={group.isEmpty}
            onClick={() => ports.navigateToGroupCall(members.map(({ number }) => number))}
          >
            {formatMessage(messagesDescriptors.call)}
          </Button>
        </div>
      )}
    </SettingsScreen>
  );
});
