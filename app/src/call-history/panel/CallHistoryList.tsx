/*
 * Draws the history panel: a search field, the calls that match, and a button for more of them.
 * `useSearchableList` holds the filter and the limit, and gives back the part of the store's items
 * to show. The component is an observer, so a change of the items draws it anew. The callbacks for
 * calling, removing and adding a contact pass through to the rows untouched.
 */
import './CallHistoryList.css';

import {
  createBlock,
  FilterField,
  List,
  ListShowMoreButton,
  Text,
  useFocus,
  useSearchableList,
} from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import { CallHistoryListItem } from '../rows/CallHistoryItems';
import { CallHistoryRow, type CallHistoryRowProps } from '../rows/CallHistoryRow';
import type { CallHistoryItem, Viewer } from '../store/CallHistoryItem';
import type { CallHistoryStore } from '../store/CallHistoryStore';

export type CallHistoryListProps = Pick<CallHistoryRowProps, 'callToServer' | 'removeFromHistory' | 'toAddContact'> & {
  callHistoryStore: CallHistoryStore;
  getViewer: () => Viewer;
  /**
   * Called during drawing, not before, so that the observer can follow what it reads.
   */
  hasBusyOutgoingCall: () => boolean;
};

const block = createBlock('call-history-list');

export const CallHistoryList = observer(function CallHistoryList({
  callHistoryStore: { items, isEmptyHistory },
  getViewer,
  hasBusyOutgoingCall,
  ...actions
}: CallHistoryListProps) {
  const formatMessage = useMessages();
  const { elementRef, setFocus } = useFocus<HTMLInputElement>();
  // The same viewer serves the search and the rows, so a search by title finds the title that is
  // on the screen.
  const viewer = getViewer();
  // Starts with 10 calls and adds 5 with each "show more": of twelve, 10 are shown, then all.
  const [filter, setFilter, clearFilter, showMore, shown, isAllShown] = useSearchableList<CallHistoryItem>({
    items,
    props: ['number', 'serverUrl', (item) => item.getTitle(viewer)],
    baseLimit: 10,
    incrementValue: 5,
  });

  return (
    <div className={block()}>
      <div className={block.element('search')}>
        <FilterField
          forwardedRef={elementRef}
          value={filter}
          placeholder={formatMessage(messagesDescriptors.searchInCallHistory)}
          disabled={isEmptyHistory}
          onChange={setFilter}
          onClickClear={() => {
            // The click has moved the focus to the clear button, so it is put back for typing on.
            clearFilter();
            setFocus();
          }}
        />
      </div>
      {shown.length === 0 ? (
        <div className={block.element('message')}>
          <Text centered color="hint">
            {formatMessage(isEmptyHistory ? messagesDescriptors.noCallHistory : messagesDescriptors.noSearchMatches)}
          </Text>
        </div>
      ) : (
        <List dense>
          {shown.map((item) => (
            <CallHistoryRow
              key={item.id}
              callInfo={item}
              isBusyOutgoingCall={hasBusyOutgoingCall()}
              ItemCallHistory={CallHistoryListItem}
              {...viewer}
              {...actions}
            />
          ))}
        </List>
      )}
      {!isAllShown && (
        <ListShowMoreButton onClick={showMore}>{formatMessage(messagesDescriptors.showMore)}</ListShowMoreButton>
      )}
    </div>
  );
});
