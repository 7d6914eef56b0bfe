/*
 * Draws the address book's tree as a virtual list: each row has a computed top and height, and
 * only the rows near the view become elements. The tree's state goes through layOutTree, and
 * sliceRows then picks rows by the scroll position and height that useViewport keeps. Scrolling or
 * resizing changes that state and so leads to the next slice.
 */
import './AddressBook.css';

import { AccordionSimple, ContactItem, createBlock, IconButton } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useLayoutEffect, useRef, useState } from 'react';

import { useMessages } from '../../shared';
import type { AddressBookContact } from '../addressBook/AddressBookContact';
import { ListMessage } from '../lists/listParts';
import type { WithPorts } from '../ports';
import { type GroupRow, layOutTree, sliceRows, type TreeRow } from './treeRows';
import type { AddressBookTree } from './useAddressBookTree';

export const block = createBlock('address-book');

/** In pixels. The rows beyond the edges are where the Tab key and a quick wheel arrive. */
const OVERSCAN = 160;
/**
 * A row at depth 3 begins 48 pixels in; from depth 6 on it stays at 96.
 */
const INDENT = 16;
/** Deeper groups move no further in, or their names would have no room. */
const MAX_INDENTED_DEPTH = 6;

type BodyProps = WithPorts & {
  tree: AddressBookTree;
  inModal?: boolean;
};

function AddressBookGroupItem({ row: { group, isOpen, isLeaf }, tree }: { row: GroupRow; tree: AddressBookTree }) {
  const { isAllContactsMode, openAsRoot } = tree;
  // In all-contacts mode a click folds nothing, so no arrow is passed: a leaf gets the fixed dots
  // and other groups get no icon name.
  const foldIcon = isOpen ? 'expand_more' : 'chevron_right';
  const fixedIcon = isLeaf ? 'more_horiz' : undefined;
  return (
    <AccordionSimple
      title={group.name}
      subtitle={group.abbr || undefined}
      isOpen={isOpen}
      iconExpand={isAllContactsMode ? fixedIcon : foldIcon}
      onClick={isAllContactsMode ? undefined : () => tree.toggleGroup(group)}
      onClickLink={openAsRoot && (() => openAsRoot(group.uuid))}
    />
  );
}

/**
 * The button for adding is offered only when the store has no contact with this number, and it
 * passes number, name and email on.
 */
const AddressBookContactItem = observer(function AddressBookContactItem({
  ports: { contactsStore, navigation },
  contact: { uuid, name, number, email, status, arbitraryData },
  ...look
}: WithPorts & { contact: AddressBookContact; additionalInfo?: string; nearby: boolean; inModal?: boolean }) {
  const formatMessage = useMessages();
  return (
    <ContactItem
      {...look}
      name={name}
      number={number}
      status={status}
      tooltip={arbitraryData}
      hoverContent={
        contactsStore.hasNoContactByNumber(number) && (
          <IconButton
            icon="person_add"
            size="medium-small"
            title={formatMessage(messagesDescriptors.addToContacts)}
            onClick={() => navigation.toAddContact({ number, name, email })}
          />
        )
      }
      onClick={() => navigation.toAddressBookContactInfo({ uuid })}
    />
  );
});

/** Which pixels of the content are in view. Another `place` starts at the top. */
function useViewport(place: string) {
  const ref = useRef<HTMLDivElement>(null);
  // The window's height serves until the element is measured. A ResizeObserver also reports once
  // right after observe, so the real height arrives without any resize.
  const [height, setHeight] = useState(window.innerHeight);
  const [scrolled, setScrolled] = useState({ place, top: 0 });
  // Setting state while rendering makes React render again before it draws the children, so no
  // rows appear at the old position. The condition ends this after one repeat, as the places are
  // then equal.
  if (scrolled.place !== place) setScrolled({ place, top: 0 });

  useLayoutEffect(() => {
    const element = ref.current!;
    const resizing = new ResizeObserver(() => setHeight(element.clientHeight));
    resizing.observe(element);
    return () => resizing.disconnect();
  }, []);
  // Only where needed: touching the position costs a layout.
  const scrolledPlace = useRef<string>(undefined);
  // The ref holds the place of the last scroll event, and undefined means none since the last
  // reset. After scrolling in one place, a change to another clears the ref and moves the element
  // to the top.
  useLayoutEffect(() => {
    if (scrolledPlace.current === undefined || scrolledPlace.current === place) return;
    scrolledPlace.current = undefined;
    ref.current!.scrollTop = 0;
  }, [place]);

  const onScroll = () => {
    scrolledPlace.current = place;
    setScrolled({ place, top: ref.current!.scrollTop });
  };
  return { ref, onScroll, top: scrolled.top, height };
}

/** Draws only the rows near the view: a search may unfold ten thousand. */
export const AddressBookTreeBody = observer(function AddressBookTreeBody({ ports, tree, inModal }: BodyProps) {
  const { filter, rootGroup, isAllContactsMode } = tree;
  // A string is compared by value. A new array at each render would count as another place every
  // time, and the reset in useViewport would never end.
  const { ref, onScroll, top, height } = useViewport(JSON.stringify([filter, rootGroup?.uuid, isAllContactsMode]));
  // The layout covers the whole tree, and its height bounds the position. With 1000 pixels of
  // content and a view of 400, a leftover top of 5000 becomes 600, and the slice runs from 440 to
  // 1160.
  const layout = layOutTree({ ...tree, getContactsWithoutUser: ports.getContactsWithoutUser });
  // Folding may have left the position beyond the end, until the browser says where it is now.
  const from = Math.min(top, Math.max(0, layout.height - height));

  // The prefixes keep a group and a contact with equal ids from sharing a key, and a stable key
  // lets React keep a row's element while the slice moves.
  const drawRow = (row: TreeRow) => (
    <div
      key={'group' in row ? `group ${row.group.uuid}` : `contact ${row.contact.key}`}
      className={block.element('row')}
      style={{ top: row.top, height: row.height, left: Math.min(row.depth, MAX_INDENTED_DEPTH) * INDENT }}
    >
      {'group' in row ? (
        <AddressBookGroupItem row={row} tree={tree} />
      ) : (
        <AddressBookContactItem
          ports={ports}
          contact={row.contact}
          additionalInfo={row.additionalInfo}
          nearby={row.isNearby}
          inModal={inModal}
        />
      )}
    </div>
  );

  // What matches may be among the root's own contacts, which stand in no group.
  const hasNoMatch = filter !== '' && tree.groups.length === 0 && !rootGroup?.filter(filter);
  // This outer element is drawn in every case, because the effects of useViewport rely on its ref.
  // The inner one has the height of all rows, so the scrollbar fits the whole tree although few
  // rows exist.
  return (
    <div ref={ref} className={block.element('body')} onScroll={onScroll}>
      {ports.addressBookStore.isEmpty && <ListMessage message={messagesDescriptors.emptyGroups} />}
      {hasNoMatch ? (
        <ListMessage message={messagesDescriptors.noSearchMatches} />
      ) : (
        <div className={block.element('rows')} style={{ height: layout.height }}>
          {sliceRows(layout.rows, from - OVERSCAN, from + height + OVERSCAN).map(drawRow)}
        </div>
      )}
    </div>
  );
});
