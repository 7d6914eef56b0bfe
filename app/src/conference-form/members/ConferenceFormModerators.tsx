/*
 * Shows the moderators of the conference form with a search field, paging and a menu entry that
 * removes one. Rows and paging state come from the form's store; the typed text is written to it,
 * and the rows are filtered by the search it reports as applied. Rows on screen are reported
 * through markVisibility, from which the store knows whose presence to follow.
 */
import { List, LoadMoreControl, VisibilityProvider } from '@pelora/clients-ui';
import { StaticPropsViewBuilder, usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { ConferenceModeratorsStore } from './createConferenceModeratorsStore';
import { PagedList, readPaging, RemovableRow, SearchField } from './listParts';
import { useFilteredShowMorePaging } from './useShowMorePaging';

type Props = { store: ConferenceModeratorsStore; onDeleteModerator: (number: string) => void };

/** The store is the form's, and outlives this view. */
class ConferenceModeratorsPresenter extends StaticPropsViewBuilder<ConferenceModeratorsStore> {
  constructor(private readonly props: Props) {
    super(props);
  }

  createPropsView() {
    const { state } = this.store;
    // The number has to go from the store and from the form. Dropped from the store alone, it
    // would count as not yet loaded, and a later page from the server could bring the row back for
    // as long as the form still holds the number.
    const onRemove = (number: string) => {
      state.removeModerator(number);
      this.props.onDeleteModerator(number);
    };
    return { ...state, onRemove };
  }
}

export const ConferenceFormModerators = observer(function ConferenceFormModerators(props: Props) {
  const list = usePropsView(ConferenceModeratorsPresenter, props);
  // Read here, while the observer renders, so that a change of a paging flag redraws the list.
  const paging = readPaging(list);
  // The applied search is handed on with the rows because people added in the form stay in the
  // list whatever the server is asked for.
  const { shownRows, ...more } = useFilteredShowMorePaging(list.getModeratorsList(), list.getAppliedSearch(), paging);
  return (
    <>
      <div className="member-box__search">
        <SearchField
          placeholder={texts.searchModerators}
          value={list.getSearchQuery()}
          disabled={list.hasEmptyUnfilteredList()}
          onChange={list.setSearchQuery}
        />
      </div>
      <div className="member-box__rows">
        <VisibilityProvider onChangeVisibility={list.markVisibility}>
          <PagedList list={list} isEmpty={shownRows.length === 0} emptyText={texts.noModeratorsInConference}>
            <List compact>
              {shownRows.map(({ number, name, status }) => (
                <RemovableRow
                  key={number}
                  number={number}
                  displayName={name}
                  status={status}
                  removeText={texts.removeModeratorRights}
                  onRemove={list.onRemove}
                />
              ))}
            </List>
            <LoadMoreControl {...more} isLoadingMore={paging.isLoadingMore} />
          </PagedList>
        </VisibilityProvider>
      </div>
    </>
  );
});
