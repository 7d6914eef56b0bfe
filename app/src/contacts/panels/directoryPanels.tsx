/*
 * Builds the side panels of the address directory by wrapping each content in the same titled
 * frame. A header menu is optional, and contacts and groups share one while the address book has
 * none.
 */
import { messagesDescriptors } from '@pelora/translations';
import type { ComponentType } from 'react';

import { AsideContent, useMessages } from '../../shared';
import { GroupsPanel } from '../groups/GroupsPanel';
import type { WithPorts } from '../ports';
import { AddressBookPanel } from '../tree/AddressBookPanel';
import { AddressDirectoryMenu } from './AddressDirectoryMenu';
import { ContactsPanel } from './ContactsPanel';

/** The three tabs have one title. */
const createDirectoryPanel = (Content: ComponentType<WithPorts>, HeaderMenu?: ComponentType<WithPorts>) =>
  function DirectoryPanel({ ports }: WithPorts) {
    const formatMessage = useMessages();
    return (
      <AsideContent
        title={formatMessage(messagesDescriptors.addressDirectory)}
        isIndentationContainer={false}
        headerContent={HeaderMenu && <HeaderMenu ports={ports} />}
      >
        <Content ports={ports} />
      </AsideContent>
    );
  };

/**
 * The panels are created once, at module level. Creating one during a render would give React a
 * new component type each time, which would remount the panel and lose state such as the search
 * text.
 */
export const ContactsAsideContent = createDirectoryPanel(ContactsPanel, AddressDirectoryMenu);
export const GroupsAsideContent = createDirectoryPanel(GroupsPanel, AddressDirectoryMenu);
export const AddressBookAsideContent = createDirectoryPanel(AddressBookPanel);
