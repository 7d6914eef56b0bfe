/*
 * Draws the webcasts with a search field above them, and hands the id of a clicked one to
 * `goToStream`. The filter text and the rows to show both come from `useSearchableList`: the field
 * changes the text, and the button under the list asks for more rows. The resulting array goes
 * down to the list, which draws a row for each stream or a message when there is none.
 */
import './StreamsPanelContent.css';

import {
  createBlock,
  FilterField,
  ListShowMoreButton,
  Loader,
  StreamPreview,
  Text,
  useFocus,
  useSearchableList,
} from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import type { StreamItem, StreamsStore } from '../contracts';

type Props = { streamsStore: StreamsStore; goToStream: (id: string) => unknown };

const PAGING = { props: ['description'], baseLimit: 5, incrementValue: 3 } as const;

const block = createBlock('streams-panel');

const StreamsFilterField = observer(function StreamsFilterField({
  streamsStore,
  filter,
  setFilter,
}: Pick<Props, 'streamsStore'> & { filter: string; setFilter: (text: string) => void }) {
  const formatMessage = useMessages();
  const { elementRef, setFocus } = useFocus<HTMLInputElement>();
  return (
    <div className={block.element('search')}>
      <FilterField
        forwardedRef={elementRef}
        value={filter}
        placeholder={formatMessage(texts.searchAmongStreams)}
        disabled={streamsStore.isEmptyStreams}
        onChange={setFilter}
        onClickClear={() => {
          // The click takes the focus out of the field, so it's put back for the next search.
          setFilter('');
          setFocus();
        }}
      />
      <Loader align="bottom" active={streamsStore.isRequested} />
    </div>
  );
});

/**
 * Observes its own stream, so that a new count of viewers can redraw this row without the list. An
 * empty `preview` is passed on as undefined, so that no empty address reaches the picture.
 */
const StreamsListItem = observer(function StreamsListItem({
  streamsStore,
  goToStream,
  stream,
}: Props & { stream: StreamItem }) {
  const formatMessage = useMessages();
  return (
    <li>
      <StreamPreview
        src={stream.preview || undefined}
        title={stream.description}
        subtitle={formatMessage(texts.participantsCount, { count: stream.online })}
        active={stream === streamsStore.activeStream}
        onClick={() => goToStream(stream.id)}
      />
    </li>
  );
});

/**
 * Does without `observer`: it reads just the array it's given and the ids, which don't change in
 * the life of a stream. The rows observe the rest.
 */
function StreamsList({ streams, isFiltered, ...props }: Props & { streams: StreamItem[]; isFiltered: boolean }) {
  const formatMessage = useMessages();
  // No rows can mean that the search matched nothing or that there are no streams; the filter text
  // decides which message appears.
  if (streams.length === 0)
    return (
      <div className={block.element('message')}>
        <Text centered color="hint">
          {formatMessage(isFiltered ? texts.noSearchMatches : texts.noAvailableStreams)}
        </Text>
      </div>
    );
  return (
    <ul className={block.element('list')}>
      {streams.map((stream) => (
        <StreamsListItem key={stream.id} {...props} stream={stream} />
      ))}
    </ul>
  );
}

export const StreamsPanelContent = observer(function StreamsPanelContent(props: Props) {
  const { streamsStore } = props;
  const formatMessage = useMessages();
  const [filter, setFilter, , showMore, shown, isAllShown] = useSearchableList({
    ...PAGING,
    items: streamsStore.allStreams,
  });
  return (
    <>
      <StreamsFilterField streamsStore={streamsStore} filter={filter} setFilter={setFilter} />
      <StreamsList {...props} streams={shown} isFiltered={filter !== ''} />
      {!isAllShown && <ListShowMoreButton onClick={showMore}>{formatMessage(texts.showMore)}</ListShowMoreButton>}
    </>
  );
});
