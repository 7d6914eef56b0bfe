/*
 * Shows a modal with a section for the contacts and one for the address book, in which people are
 * ticked and handed over as members. The store made on opening holds the lists, the ticks and the
 * presence; the presenter turns it into functions, which are mostly passed on uncalled, so that
 * the component that calls one follows what it reads. The search text is shared by both sections
 * and lives in the modal, not in the store. On confirmation the merged selection goes to onEnter,
 * then onClose is called.
 */
import {
  CircularProgressLarge,
  List,
  LoadMoreControl,
  SelectableContactListItem,
  useFormatMessage,
  useLimitedFilteredItems,
} from '@pelora/clients-ui';
import { PropsViewBuilder, usePropsView } from '@pelora/framework';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { TOUR_TEST_IDS } from '../../test-ids';
import type { DirectoryEntry, Member } from '../contracts';
import { type AddParticipantsSources, createAddParticipantsStore } from './createAddParticipantsStore';
import { ListNote, PickerFrame, type PickerKeys, SearchField } from './listParts';
import { ROW_LIMITS } from './useShowMorePaging';

/** The sources are taken when it opens. */
export type AddParticipantsModalProps = AddParticipantsSources &
  PickerKeys & { onEnter: (picked: Required<Member>[]) => void; onClose: () => void };

class AddParticipantsPresenter extends PropsViewBuilder<ReturnType<typeof createAddParticipantsStore>> {
  createPropsView() {
    const { state } = this.store;
    // Both stay functions: a tick that changes canSave redraws the frame, which calls
    // hasDisabledEnter, and not the modal that passes it on.
    return { ...state, hasDisabledEnter: () => !state.canSave(), hasLoading: () => !state.hasSynced() };
  }
}

type RowActions = {
  withStatus: (entry: Member) => Member;
  hasSelected: (uuid: string) => boolean;
  onToggle: (uuid: string) => void;
};

/** Reads the presence itself, so that a report doesn't make the section search its thousands again. */
const Row = observer(function Row({ entry, withStatus, ...row }: RowActions & { entry: DirectoryEntry }) {
  return <SelectableContactListItem {...row} id={entry.uuid} item={withStatus(entry)} />;
});

type SectionProps = RowActions & {
  title: MessageDescriptor;
  emptyText: MessageDescriptor;
  filter: string;
  /**
   * A function and not an array, so that the section follows its own list.
   */
  getList: () => readonly DirectoryEntry[];
};

const SEARCHED = ['name', 'number'] as const;

const Section = observer(function Section({ title, emptyText, filter, getList, ...actions }: SectionProps) {
  const formatMessage = useFormatMessage();
  const items = getList();
  // With 300 entries of which 40 match, the title says (40). With no match, total is 0 while
  // items.length is still 300, so the note speaks of the search and not of an empty list.
  const [showMore, shown, isAllShown, total] = useLimitedFilteredItems({
    ...ROW_LIMITS,
    items,
    filter,
    props: SEARCHED,
  });
  return (
    <section>
      <h3 className="member-picker__title">{`${formatMessage(title)} (${total})`}</h3>
      {total === 0 ? (
        <ListNote text={items.length === 0 ? emptyText : texts.noSearchMatches} />
      ) : (
        <List>
          {shown.map((entry) => (
            <Row key={entry.uuid} {...actions} entry={entry} />
          ))}
        </List>
      )}
      <LoadMoreControl isShowMoreAvailable={!isAllShown} onShowMore={showMore} />
    </section>
  );
});

/** Picks people from the contacts and the address book. Its host gives it an overlay. */
export const AddParticipantsModal = observer(function AddParticipantsModal(props: AddParticipantsModalProps) {
  // The initializer runs once for each mount, so the ticks survive a redraw.
  const [store] = useState(() => createAddParticipantsStore(props));
  const picker = usePropsView(AddParticipantsPresenter, { store });
  const [filter, setFilter] = useState('');
  // Until the participants are known they can't be left out of the lists, so neither rows nor a
  // search field are shown.
  const isLoading = picker.hasLoading();

  const confirm = () => {
    // The Enter key gets here through PickerFrame even while the footer button is disabled, so an
    // empty selection has to be stopped here.
    if (!picker.canSave()) return;
    props.onEnter(picker.getSelectedContacts());
    props.onClose();
  };

  // The search field stays enabled while it holds text, even if both lists have become empty, so
  // that the text can be cleared. Each section waits for its own sync flag, so one list can be
  // used while the other isn't there.
  return (
    <PickerFrame
      title={texts.addingParticipants}
      testid={TOUR_TEST_IDS.invitations.overlays.addParticipants}
      actionsOrchestrator={props.actionsOrchestrator}
      hasDisabledEnter={picker.hasDisabledEnter}
      search={
        !isLoading && (
          <SearchField
            isFocusedAtFirst
            placeholder={texts.searchAmongParticipants}
            value={filter}
            disabled={filter === '' && !picker.hasAvailableLists()}
            onChange={setFilter}
          />
        )
      }
      onChangeVisibility={picker.markVisibility}
      onEnter={confirm}
      onClose={props.onClose}
    >
      {isLoading && <CircularProgressLarge />}
      {!isLoading && picker.hasSyncedContacts() && (
        <Section
          title={texts.contacts}
          emptyText={texts.emptyContacts}
          filter={filter}
          getList={picker.getContactsList}
          withStatus={picker.withStatus}
          hasSelected={picker.hasSelectedContact}
          onToggle={picker.toggleContact}
        />
      )}
      {!isLoading && picker.hasSyncedAddressBook() && (
        <Section
          title={texts.addressBook}
          emptyText={texts.emptyAddressBookContacts}
          filter={filter}
          getList={picker.getAddressBookList}
          withStatus={picker.withStatus}
          hasSelected={picker.hasSelectedAddressBookContact}
          onToggle={picker.toggleAddressBookContact}
        />
      )}
    </PickerFrame>
  );
});
