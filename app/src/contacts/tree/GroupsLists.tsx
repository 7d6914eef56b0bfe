/*
 * Shows the address book as a searchable tree with a bar of buttons beneath it, in two variants
 * that differ in the hook supplying the tree. Each exported component calls its hook and hands the
 * result to SearchableTree, which keeps no state of its own and takes the search text, the folding
 * and the mode from that object. The navigating variant puts history buttons and a menu of parent
 * groups above the same body. Whether onCloseModal was passed decides between the look of the
 * panel and that of the dialog.
 */
import {
  AddressBookBottomActions,
  AddressBookNavigation,
  Button,
  ButtonMinimal,
  Divider,
  IconButton,
  List,
  ListItem,
  Menu,
  useLabels,
} from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { getParentGroups } from '../../navigation';
import { useMessages } from '../../shared';
import type { AddressBookGroup } from '../addressBook/AddressBookGroup';
import { SearchField } from '../lists/listParts';
import type { WithPorts } from '../ports';
import { AddressBookTreeBody, block } from './AddressBookTreeBody';
import { type AddressBookTree, useAddressBookNavigationTree, useAddressBookTree } from './useAddressBookTree';

/** The panel opens the dialog, and the dialog closes. */
export type GroupsListProps = WithPorts & { onOpenModal?: () => void; onCloseModal?: () => void };

/**
 * It reads isEmpty and isFailed from the store itself, so it has to be an observer for the search
 * field to follow the loading of the book.
 */
const SearchableTree = observer(function SearchableTree({
  ports,
  tree,
  onOpenModal,
  onCloseModal,
}: GroupsListProps & { tree: AddressBookTree }) {
  const { isEmpty, isFailed } = ports.addressBookStore;
  const formatMessage = useMessages();
  // The close callback is the only sign of being in the dialog. Passing it elsewhere would also
  // bring the dialog's error text, and the Close button in place of the launch icon.
  const inModal = onCloseModal !== undefined;
  // An empty book or a typed search hides both mode buttons. In the dialog the bar itself stays,
  // because it carries the Close button; in the panel the whole bar goes, and the launch icon with
  // it.
  const hasActions = !isEmpty && tree.filter === '';
  return (
    <>
      <SearchField
        value={tree.filter}
        onChange={tree.setFilter}
        placeholder={messagesDescriptors.searchAmongAddressBook}
        disabled={isEmpty}
        failure={isFailed && (inModal ? messagesDescriptors.failedToFetch : messagesDescriptors.syncError)}
      />
      <AddressBookTreeBody ports={ports} tree={tree} inModal={inModal} />
      {(hasActions || inModal) && (
        <AddressBookBottomActions>
          {hasActions && tree.toggleAllContactsMode && (
            <ButtonMinimal active={tree.isAllContactsMode} onClick={tree.toggleAllContactsMode}>
              {formatMessage(messagesDescriptors.allContacts)}
            </ButtonMinimal>
          )}
          {hasActions && !tree.isAllContactsMode && (
            <ButtonMinimal active={tree.isOpenAll} onClick={tree.toggleOpenAll}>
              {formatMessage(tree.isOpenAll ? messagesDescriptors.closeAllFolders : messagesDescriptors.openAllFolders)}
            </ButtonMinimal>
          )}
          <div className={block.element('end')}>
            {inModal ? (
              <Button onClick={onCloseModal}>{formatMessage(messagesDescriptors.close)}</Button>
            ) : (
              <IconButton
                icon="launch"
                size="medium-small"
                blurAfterClick={false}
                title={formatMessage(messagesDescriptors.openValue, {
                  value: formatMessage(messagesDescriptors.addressBook),
                })}
                onClick={onOpenModal}
              />
            )}
          </div>
        </AddressBookBottomActions>
      )}
    </>
  );
});

type ParentGroupsMenuProps = { groups: AddressBookGroup[]; inModal: boolean; onChoose: (uuid: string) => void };

/**
 * The open state is kept here and given to Menu, so that an item of the list can close the popup
 * as well as the anchor.
 */
function ParentGroupsMenu({ groups, inModal, onChoose }: ParentGroupsMenuProps) {
  const { actions } = useLabels();
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Menu
      inModal={inModal}
      parentOpen={isOpen}
      setParentOpen={setIsOpen}
      renderAnchor={({ isActive, toggle }) => (
        <IconButton icon="more_horiz" size="small" title={actions} active={isActive} onClick={toggle} />
      )}
    >
      <List>
        {groups.map(({ uuid, name }) => (
          <ListItem
            key={uuid}
            variant="popup"
            onClick={() => {
              // Choosing a new root recomputes the parent groups, so a menu left open would go on
              // with the new root's parents in it.
              setIsOpen(false);
              onChoose(uuid);
            }}
          >
            {name}
          </ListItem>
        ))}
      </List>
    </Menu>
  );
}

/** The directory system's book, in which one walks from group to group. */
export const GroupsListWithNavigation = observer(function GroupsListWithNavigation(props: GroupsListProps) {
  // Called once, and the result is shared by the header and SearchableTree. A second call further
  // down would create a separate search text and a separate history.
  const tree = useAddressBookNavigationTree(props.ports.addressBookStore);
  // The navigation store is undefined on the first render and again just after the book was
  // replaced, until an effect has made a new one. Meanwhile both arrows count as having nowhere to
  // go, and the callbacks do nothing.
  const { navigationStore, rootGroup } = tree;
  const parents = rootGroup ? getParentGroups<AddressBookGroup>(rootGroup) : [];
  return (
    <>
      <AddressBookNavigation
        isNotExistPrevious={navigationStore?.isNotExistPrevious ?? true}
        isNotExistForward={navigationStore?.isNotExistForward ?? true}
        goBack={() => navigationStore?.goBack()}
        goForward={() => navigationStore?.goForward()}
        goHome={() => navigationStore?.goHome()}
        rootGroupName={rootGroup && <span title={rootGroup.name}>{rootGroup.name}</span>}
        parentList={
          parents.length > 0 && (
            <ParentGroupsMenu groups={parents} inModal={props.onCloseModal !== undefined} onChoose={tree.openAsRoot} />
          )
        }
      />
      <Divider />
      <SearchableTree {...props} tree={tree} />
    </>
  );
});

/** The server's book, whose groups only fold. */
export const GroupsListWithoutNavigation = observer(function GroupsListWithoutNavigation(props: GroupsListProps) {
  // This hook gives none of the optional members of the tree, so the all-contacts button is left
  // out, while the button that opens or closes all folders remains.
  return <SearchableTree {...props} tree={useAddressBookTree(props.ports.addressBookStore)} />;
});
