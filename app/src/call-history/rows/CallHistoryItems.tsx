/*
 * Draws one call as a list item, from texts and callbacks that are ready for use.
 * `CallHistoryListItem` only builds the buttons and leaves the rest to `CallHistoryResultItem`, so
 * a change to the latter shows both in the panel and among the matches of the dial field.
 */
import './CallHistoryItems.css';

import { createBlock, IconButton, ListItem, Status } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import type { ReactNode } from 'react';

import { useMessages } from '../../shared';
import type { CallHistoryItemViewProps } from './CallHistoryRow';

const block = createBlock('call-history-item');

/** A call among the matches of the dial field. */
export function CallHistoryResultItem({
  title,
  tooltip,
  typeIcon,
  status,
  formattedDateAndTime,
  formattedDuration,
  isDisabled,
  onClick,
  actions,
}: CallHistoryItemViewProps & { actions?: ReactNode }) {
  // Without a duration the second span stays empty. Date and duration are separate spans, so that
  // a line can break between them by style alone.
  return (
    <ListItem
      spacious
      showMetaOnHover
      disabled={isDisabled}
      graphic={typeIcon}
      secondaryText={
        <>
          <span className={block.element('time')}>{formattedDateAndTime}&nbsp;</span>
          <span className={block.element('time')}>{formattedDuration}</span>
        </>
      }
      secondaryGraphic={<Status status={status} />}
      meta={actions}
      tooltip={tooltip}
      onClick={onClick}
    >
      <div className={block.element('title')}>{title}</div>
    </ListItem>
  );
}

/** A call in the history's own panel. */
export function CallHistoryListItem(props: CallHistoryItemViewProps) {
  // A missing callback means that the action isn't possible, and its button is left out. A group
  // call, for instance, comes without `addToContacts`.
  const { addToContacts, remove } = props;
  const formatMessage = useMessages();
  const actions = (
    <>
      {addToContacts && (
        <IconButton
          icon="person_add"
          size="medium-small"
          title={formatMessage(messagesDescriptors.addToContacts)}
          onClick={addToContacts}
        />
      )}
      {remove && (
        <IconButton
          icon="delete_forever"
          size="medium-small"
          title={formatMessage(messagesDescriptors.remove)}
          onClick={remove}
        />
      )}
    </>
  );
  return <CallHistoryResultItem {...props} actions={actions} />;
}
