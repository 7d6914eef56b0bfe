/*
 * Lets the user search the subscribers, tick several and hand them over as moderators. A store
 * made at opening holds the query, the candidates and the selection. The presenter exposes its
 * state to the view, and the paging hook decides which of the candidates are shown.
 */
import { List, LoadMoreControl, SelectableContactListItem } from '@pelora/clients-ui';
import { PropsViewBuilder, usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import type { Member } from '../contracts';
import { type AddModeratorsSources, createAddModeratorsStore } from './createAddModeratorsStore';
import { PagedList, PickerFrame, type PickerKeys, readPaging, SearchField } from './listParts';
import { useShowMorePaging } from './useShowMorePaging';

/** The sources are taken when it opens. */
type Props = AddModeratorsSources & PickerKeys & { onEnter: (picked: Member[]) => void; onClose: () => void };

/**
 * Passes the store's state through as it is, adding only the negated `canSave` that the frame asks
 * for.
 */
class AddModeratorsPresenter extends PropsViewBuilder<ReturnType<typeof createAddModeratorsStore>> {
  createPropsView() {
    const { state } = this.store;
    return { ...state, hasDisabledEnter: () => !state.canSave() };
  }
}

/** Picks people from the server's subscribers, over as many searches as it takes. */
export const AddModeratorsModal = observer(function AddModeratorsModal(props: Props) {
  // The initializer runs once, so later changes of the props do not replace the store or lose the
  // selection.
  const [store] = useState(() => createAddModeratorsStore(props));
  const picker = usePropsView(AddModeratorsPresenter, { store });
  const paging = readPaging(picker);
  // The list below renders `shownRows` and not all candidates, and it is also by these rows that
  // the list counts as empty.
  const { shownRows, ...more } = useShowMorePaging(picker.getModeratorCandidates(), paging);

  const confirm = () => {
    // Checked here as well as through `hasDisabledEnter`, so confirming without a savable
    // selection neither reports nor closes.
    if (!picker.canSave()) return;
    // The selection is read and handed over before closing, while the modal is still there.
    props.onEnter(picker.getSelectedModeratorCandidates());
    props.onClose();
  };

  return (
    <PickerFrame
      title={texts.addingModerators}
      actionsOrchestrator={props.actionsOrchestrator}
      hasDisabledEnter={picker.hasDisabledEnter}
      search={
        <SearchField
          isFocusedAtFirst
          placeholder={texts.searchAmongSubscribers}
          value={picker.getSearchQuery()}
          disabled={picker.hasEmptyUnfilteredList()}
          onChange={picker.setSearchQuery}
        />
      }
      onChangeVisibility={picker.markVisibility}
      onEnter={confirm}
      onClose={props.onClose}
    >
      <PagedList list={picker} isEmpty={shownRows.length === 0} emptyText={texts.emptyAddressBookContacts}>
        <List>
          {shownRows.map((row) => (
            <SelectableContactListItem
              key={row.number}
              id={row.number}
              item={row}
              hasSelected={picker.hasSelectedModeratorCandidate}
              onToggle={picker.toggleModeratorCandidate}
            />
          ))}
        </List>
        <LoadMoreControl {...more} isLoadingMore={paging.isLoadingMore} />
      </PagedList>
    </PickerFrame>
  );
});
