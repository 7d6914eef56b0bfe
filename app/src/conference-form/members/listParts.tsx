/*
 * Supplies the pieces from which the member lists and pickers are put together. A list that the
 * server pages gives its paging API to PagedList, which decides between spinner, error, note and
 * rows, while readPaging turns the same API into plain values for the paging hook. PickerFrame
 * ties the keys, the footer and the reports of visible rows to the callbacks of its picker, and
 * keeps no selection itself.
 */
import './listParts.css';

import {
  Button,
  CircularProgressLarge,
  ContactListItemWithActions,
  type ContactListItemWithActionsProps,
  FilterField,
  List,
  ListItem,
  Modal,
  ModalContent,
  ModalHeading,
  useFormatMessage,
  useKeyboardActions,
  VisibilityProvider,
} from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef } from 'react';

import { ACTIONS_PRIORITY, DialogFooter, useMessages } from '../../shared';
import type { ActionsOrchestrator, VisibilityChange } from '../contracts';
import type { PagingApi } from './pagedMembers';
import type { ServerPaging } from './useShowMorePaging';

type SearchFieldProps = {
  placeholder: MessageDescriptor;
  value: string;
  disabled: boolean;
  /** Whoever opens the list types the name at once. */
  isFocusedAtFirst?: boolean;
  onChange: (text: string) => void;
};

export function SearchField({ placeholder, isFocusedAtFirst = false, ...field }: SearchFieldProps) {
  const formatMessage = useFormatMessage();
  const input = useRef<HTMLInputElement>(null);
  // Lets the focus move once: a field that is disabled and enabled again later doesn't take the
  // cursor from elsewhere. It is a ref because a change of it needs no redraw.
  const isFocusDue = useRef(isFocusedAtFirst);
  // Runs after mounting and when disabled changes, so a field that starts disabled gets the focus
  // as soon as it is enabled.
  useEffect(() => {
    // A list that is still being fetched can't be searched yet.
    if (field.disabled || !isFocusDue.current) return;
    isFocusDue.current = false;
    input.current?.focus();
  }, [field.disabled]);
  // The click leaves the input, so the focus is put back and typing can go on.
  const clear = () => {
    field.onChange('');
    input.current?.focus();
  };
  return <FilterField {...field} forwardedRef={input} placeholder={formatMessage(placeholder)} onClickClear={clear} />;
}

/** In the place of rows. */
export function ListNote({ text, isError = false }: { text: MessageDescriptor; isError?: boolean }) {
  const formatMessage = useFormatMessage();
  return <p className={isError ? 'member-note member-note--error' : 'member-note'}>{formatMessage(text)}</p>;
}

type RemovableRowProps = Omit<ContactListItemWithActionsProps, 'renderActionsList'> & {
  removeText: MessageDescriptor;
  onRemove: (number: string) => void;
};

/**
 * The menu entry gives onRemove the number of its own row, so one handler can serve a whole list.
 */
export function RemovableRow({ removeText, onRemove, ...person }: RemovableRowProps) {
  const formatMessage = useFormatMessage();
  return (
    <ContactListItemWithActions
      {...person}
      renderActionsList={(wrapAction) => (
        <List compact>
          <ListItem variant="popup" textColor="red" onClick={wrapAction(() => onRemove(person.number))}>
            {formatMessage(removeText)}
          </ListItem>
        </List>
      )}
    />
  );
}

/**
 * The click event isn't passed on: onClick is called without arguments.
 */
export function CancelButton({ onClick }: { onClick: () => void }) {
  const formatMessage = useMessages();
  return (
    <Button size="medium" onClick={() => onClick()}>
      {formatMessage(messagesDescriptors.cancel)}
    </Button>
  );
}

/**
 * The flags are read at the moment of the call and don't change afterwards, so it has to be called
 * while an observer renders. onLoadMore is the store's own setter, handed on uncalled.
 */
export const readPaging = (list: PagingApi): ServerPaging => ({
  isInitialLoading: list.hasInitialLoading(),
  isLoadingMore: list.hasLoadingMore(),
  canLoadMore: list.hasLoadMoreAvailable(),
  onLoadMore: list.setLoadMoreInProgress,
});

type PagedListProps = { list: PagingApi; isEmpty: boolean; emptyText: MessageDescriptor; children: ReactNode };

/** The rows of a list that the server pages, or why there are none. */
export const PagedList = observer(function PagedList({ list, isEmpty, emptyText, children }: PagedListProps) {
  // The order matters: the spinner comes before the error and the error before the emptiness, so a
  // list isn't called empty while its first page is under way or after a failure. The error note
  // also takes the place of rows that are there.
  if (list.hasInitialLoading()) return <CircularProgressLarge />;
  if (list.hasSyncError()) return <ListNote isError text={texts.failedToGetData} />;
  return isEmpty ? <ListNote text={list.hasAppliedSearch() ? texts.noSearchMatches : emptyText} /> : children;
});

export type PickerKeys = { actionsOrchestrator: ActionsOrchestrator };

type PickerFrameProps = PickerKeys & {
  title: MessageDescriptor;
  testid?: string;
  search: ReactNode;
  children: ReactNode;
  hasDisabledEnter: () => boolean;
  onChangeVisibility: (change: VisibilityChange) => void;
  onEnter: () => void;
  onClose: () => void;
};

/** A modal in which people are searched and ticked. */
export const PickerFrame = observer(function PickerFrame(picker: PickerFrameProps) {
  const formatMessage = useFormatMessage();
  useKeyboardActions({
    actionsOrchestrator: picker.actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEscapeButton: () => picker.onClose(),
    // hasDisabledEnter rules the footer button and not this key, so an onEnter that needs a
    // selection has to check for it itself.
    onPressEnterButton: () => picker.onEnter(),
  });
  // The search stands outside the scrolled content and so stays in reach in a long list.
  return (
    <Modal withBackdrop size="small" height="twoThirdHeight" testid={picker.testid}>
      <ModalHeading>{formatMessage(picker.title)}</ModalHeading>
      <div className="member-picker__search">{picker.search}</div>
      <ModalContent withScroll>
        <div className="member-picker__rows">
          <VisibilityProvider onChangeVisibility={picker.onChangeVisibility}>{picker.children}</VisibilityProvider>
        </div>
      </ModalContent>
      <DialogFooter disabled={picker.hasDisabledEnter()} onCancel={picker.onClose} onClick={picker.onEnter}>
        {formatMessage(texts.add)}
      </DialogFooter>
    </Modal>
  );
});
