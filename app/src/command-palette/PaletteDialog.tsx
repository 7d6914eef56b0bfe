/*
 * Shows the palette's search field and results in a modal dialog and handles its keys. Typing goes
 * to the store, whose result sections come back as a list of ids; `chosenId` is matched against
 * that list to find the active command. The focus stays in the field while the arrow keys move the
 * active cell, and Enter runs it. Closing goes through `onDismiss`, not the store, as the palette
 * must know it was dismissed to give the focus back.
 */
import './PaletteDialog.css';

import { Field, Icon, Modal, ModalContent, ModalHeading, NoSearchMatches } from '@pelora/clients-ui';
import { commandSearchMessagesDescriptors as words, messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type KeyboardEvent, useEffect, useEffectEvent, useId, useRef, useState } from 'react';

import { Dialog, useMessages } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';
import { CommandGrid, getCellId } from './CommandGrid';
import type { CommandPaletteStore } from './createCommandPaletteModule';

type Props = { store: CommandPaletteStore; onDismiss: () => void };

const listIds = ({ state }: CommandPaletteStore) =>
  state.getResultSections().flatMap(({ commands }) => commands.map(({ id }) => id));

/**
 * Stops are in document order, or reversed for Shift+Tab, so the last one is the edge in the
 * direction of travel. With A, B and C, Tab on C goes to A and Shift+Tab on A to C; elsewhere the
 * browser moves the focus itself.
 */
function keepTabInside(event: KeyboardEvent): void {
  const dialog = document.activeElement?.closest('[role="dialog"]');
  const stops = [...(dialog?.querySelectorAll<HTMLElement>('input, button:enabled, [tabindex="0"]') ?? [])];
  if (event.shiftKey) stops.reverse();
  if (document.activeElement !== stops.at(-1)) return;
  event.preventDefault();
  stops[0]?.focus();
}

const PaletteContent = observer(function PaletteContent({ store, onDismiss }: Props) {
  const { state, executableActions: actions } = store;
  const formatMessage = useMessages();
  const title = formatMessage(words.commandSearchTitle);
  const placeholder = formatMessage(words.commandSearchPlaceholder);
  const gridId = useId();
  const inputRef = useRef<HTMLInputElement>(null);
  const ids = listIds(store);
  const [chosenId, setChosenId] = useState(ids.at(0));
  // Undefined once the chosen command has left the results, so Enter can't run a command that
  // isn't listed.
  const activeId = ids.find((id) => id === chosenId);

  // The card that had the focus may have gone with its command.
  const lastFocused = useRef<Element>(null);
  const recoverFocus = useEffectEvent(() => {
    // `isConnected` is undefined before anything had the focus, and then there is nothing to
    // recover. Focus that has gone to another element is left there.
    if (lastFocused.current?.isConnected !== false || document.activeElement !== document.body) return;
    // With nothing active, Enter does nothing until an arrow key or a new search picks a command.
    setChosenId(undefined);
    inputRef.current?.focus();
  });
  useEffect(() => recoverFocus());
  useEffect(() => inputRef.current?.focus({ preventScroll: true }), []);

  const search = (text: string) => {
    actions.search.execute(text);
    // `ids` is from the last render, so the new results are read from the store.
    setChosenId(listIds(store).at(0));
  };
  const handleFieldKey = (event: KeyboardEvent) => {
    if (!['Enter', 'ArrowDown', 'ArrowUp'].includes(event.key)) return;
    // A toast would take this Enter for its answer.
    event.preventDefault();
    const index = activeId === undefined ? -1 : ids.indexOf(activeId);
    // Wraps around: with 3 ids, index 2 gives 3 % 3 = 0, and no active command (-1) gives 0 too.
    // Without ids the index is NaN, which `at` reads as 0, and the result is undefined.
    if (event.key === 'ArrowDown') setChosenId(ids.at((index + 1) % ids.length));
    else if (event.key === 'ArrowUp') setChosenId(ids.at(Math.max(index, 0) - 1));
    else if (activeId !== undefined) actions.select.execute(activeId);
  };

  return (
    <div onFocus={({ target }) => (lastFocused.current = target)}>
      <Modal
        size="extraLarge"
        height="twoThirdHeight"
        withBackdrop
        testid={TOUR_TEST_IDS.commandPalette.overlays.dialog}
      >
        <ModalHeading closeTitle={formatMessage(texts.close)} onClose={onDismiss}>
          {title}
        </ModalHeading>
        <div className="command-palette__search">
          <Field
            rounded
            withoutLine
            refProp={inputRef}
            value={state.getQuery()}
            placeholder={placeholder}
            leftIcon={<Icon icon="search" />}
            onChange={search}
            renderInput={(attributes) => (
              <input
                {...attributes}
                role="combobox"
                aria-label={placeholder}
                aria-haspopup="grid"
                aria-autocomplete="list"
                aria-expanded={ids.length > 0}
                aria-controls={ids.length > 0 ? gridId : undefined}
                aria-activedescendant={activeId && getCellId(gridId, activeId)}
                onKeyDown={handleFieldKey}
              />
            )}
          />
        </div>
        <ModalContent withScroll>
          {ids.length > 0 && (
            <CommandGrid
              id={gridId}
              label={title}
              sections={state.getResultSections()}
              activeId={activeId}
              onSelect={(id) => actions.select.execute(id)}
            />
          )}
          <div className="command-palette__empty" role="status">
            {ids.length === 0 && <NoSearchMatches />}
          </div>
        </ModalContent>
      </Modal>
    </div>
  );
});

export function PaletteDialog(props: Props) {
  const handleKey = (event: KeyboardEvent) => {
    if (event.key === 'Tab') keepTabInside(event);
    if (event.key !== 'Escape') return;
    // Keeps handlers further up from answering the same Escape.
    event.stopPropagation();
    props.onDismiss();
  };
  // Around the overlay, whose own element has the focus after a click on an empty place.
  return (
    <div hidden onKeyDown={handleKey}>
      <Dialog onClickBackdrop={props.onDismiss}>
        <PaletteContent {...props} />
      </Dialog>
    </div>
  );
}
