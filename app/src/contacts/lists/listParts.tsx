/*
 * Holds the pieces that the contact panels share: a filter text, a filtered and limited page of
 * items, and the elements that show them. A panel keeps the text, passes it to usePage for each of
 * its lists, and gives the result to Page along with the rows drawn from `shown`. Page then
 * decides between a message and the rows.
 */
import './listParts.css';

import {
  createBlock,
  FilterField,
  ListShowMoreButton,
  Loader,
  Text,
  useFocus,
  useLimitedFilteredItems,
} from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';

import { useMessages } from '../../shared';
import type { ContactsStore } from '../store/ContactsStore';

export const panelBlock = createBlock('contacts-panel');

export const PAGE_SIZE = 10;
const PAGE_INCREMENT = 5;

/**
 * The const assertion keeps the literal types, which usePage needs to check them as keys of the
 * item.
 */
export const NAME_AND_NUMBER = ['name', 'number'] as const;

/** A search text, which goes when there is nothing left to search. */
export function useFilter(isEmpty: boolean) {
  const [filter, setFilter] = useState('');
  // Setting state during render makes React render again at once, before the children see the old
  // text. The test for an empty text is what ends this: without it every render of an empty list
  // would cause another.
  if (isEmpty && filter !== '') setFilter('');
  return [filter, setFilter] as const;
}

/** The items that match, a page at a time. */
export function usePage<Item>(
  items: readonly Item[],
  props: readonly (keyof Item)[],
  filter: string,
  limit = PAGE_SIZE,
) {
  const [showMore, shown, isAllShown, count] = useLimitedFilteredItems({
    items,
    props,
    filter,
    baseLimit: limit,
    incrementValue: PAGE_INCREMENT,
  });
  // An empty list without a filter is not a missing match. With the filter 'an' and a count of 0
  // hasNoMatch is true; with the filter '' and a count of 0 it is false.
  return { showMore, shown, isAllShown, count, hasNoMatch: filter !== '' && count === 0 };
}

export function ListMessage({ message }: { message: MessageDescriptor }) {
  const formatMessage = useMessages();
  return (
    <div className={panelBlock.element('message')}>
      <Text centered color="hint">
        {formatMessage(message)}
      </Text>
    </div>
  );
}

/**
 * The rows come as children, already drawn, so the page is taken without `shown`.
 */
type PageProps = {
  page: Omit<ReturnType<typeof usePage>, 'shown'>;
  /** Given when there is nothing at all, whatever is searched. */
  emptyMessage?: MessageDescriptor | false;
  children: ReactNode;
};

/** The rows of a page and the way to more, or why there are none. */
export function Page({ page: { count, hasNoMatch, isAllShown, showMore }, emptyMessage, children }: PageProps) {
  const formatMessage = useMessages();
  // This goes first: an empty list that still has a filter also counts as having no match, and
  // would otherwise blame the search.
  if (emptyMessage) return <ListMessage message={emptyMessage} />;
  if (hasNoMatch) return <ListMessage message={messagesDescriptors.noSearchMatches} />;
  return (
    <>
      {count > 0 && children}
      {!isAllShown && (
        <ListShowMoreButton onClick={showMore}>{formatMessage(messagesDescriptors.showMore)}</ListShowMoreButton>
      )}
    </>
  );
}

type SearchFieldProps = {
  value: string;
  onChange: (text: string) => void;
  placeholder: MessageDescriptor;
  disabled: boolean;
  failure?: MessageDescriptor | false;
  /** A loader line, which runs along the lower edge. */
  children?: ReactNode;
};

export function SearchField({ placeholder, failure, children, ...field }: SearchFieldProps) {
  const formatMessage = useMessages();
  const { elementRef, setFocus } = useFocus<HTMLInputElement>();
  return (
    <div className={panelBlock.element('search')}>
      <FilterField
        {...field}
        forwardedRef={elementRef}
        placeholder={formatMessage(placeholder)}
        helperText={failure ? formatMessage(failure) : undefined}
        onClickClear={() => {
          // Clearing takes the focus off the input, so it is given back for the next search.
          field.onChange('');
          setFocus();
        }}
      />
      {children}
    </div>
  );
}

/**
 * Reads the two sync flags in its own observer, so the panel around it needn't read them.
 */
export const ContactLoaderLine = observer(function ContactLoaderLine({
  contactsStore,
}: {
  contactsStore: ContactsStore;
}) {
  return <Loader align="bottom" active={contactsStore.isNotSynced || contactsStore.isSyncInProgress} />;
});
