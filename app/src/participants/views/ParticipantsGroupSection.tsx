/*
 * Draws one titled group of rows. The items, the search text and the fields to search go to
 * useLimitedFilteredItems, and the heading, the rows, the menu and the button for more are all
 * drawn from what it returns. The caller brings the items and says through its render functions
 * what a row and the menu look like.
 */
import { Button, createBlock, useFormatMessage, useLimitedFilteredItems } from '@pelora/clients-ui';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { Fragment, type ReactNode, useId } from 'react';

import { ParticipantsNote } from './ParticipantsSearch';

/**
 * `as const` keeps the literal names, which lets them be checked against the keys of an item.
 */
export const PARTICIPANT_SEARCH_FIELDS = ['displayName', 'number', 'watermark'] as const;
const PAGING = { baseLimit: 10, incrementValue: 5 };

const block = createBlock('participants-group');

const formatGroupTitle = (title: string, count: number) => `${title} (${count})`;

type Props<Item> = {
  title: MessageDescriptor;
  items: readonly Item[];
  filter: string;
  searchFields: readonly (keyof Item)[];
  isAccented?: boolean;
  renderRow: (item: Item) => ReactNode;
  /**
   * Gets the same rows that the list draws, not `items`.
   */
  renderMenu?: (shown: readonly Item[]) => ReactNode;
};

/** One group: those of its members who match the search, a few at a time. */
export function ParticipantsGroupSection<Item extends { number: string }>({
  title,
  items,
  filter,
  searchFields,
  isAccented,
  renderRow,
  renderMenu,
}: Props<Item>) {
  const formatMessage = useFormatMessage();
  // Several groups stand on one page, so each needs an id of its own for its heading to name it.
  const titleId = useId();
  // Read by position. `count` goes into the title, and at 0 the note takes the place of the list,
  // while the heading and the menu stay.
  const [showMore, shown, isAllShown, count] = useLimitedFilteredItems({
    ...PAGING,
    items,
    filter,
    props: searchFields,
  });
  return (
    <div role="group" aria-labelledby={titleId} className={block({ accented: isAccented })}>
      <div className={block.element('header')}>
        <h3 id={titleId} className={block.element('title')}>
          {formatGroupTitle(formatMessage(title), count)}
        </h3>
        {renderMenu?.(shown)}
      </div>
      {count === 0 ? (
        <ParticipantsNote>{formatMessage(texts.noSearchMatches)}</ParticipantsNote>
      ) : (
        <ul className={block.element('rows')}>
          {shown.map((item) => (
            <Fragment key={item.number}>{renderRow(item)}</Fragment>
          ))}
        </ul>
      )}
      {!isAllShown && (
        <div className={block.element('more')}>
          <Button icon="more_horiz" color="gray" size="small" onClick={showMore}>
            {formatMessage(texts.showMore)}
          </Button>
        </div>
      )}
    </div>
  );
}
