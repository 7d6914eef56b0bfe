import {
  focusSideColumn,
  isByMouse,
  type KeyboardActionsOptions,
  NavIconButton,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { commandSearchMessagesDescriptors as words } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';

import { ACTIONS_PRIORITY, createLateView, useMessages } from '../shared';
import type { CommandPaletteStore } from './createCommandPaletteModule';
import { isMacPlatform, isPaletteShortcut } from './shortcut';

const PaletteDialog = createLateView(async () => (await import('./late')).PaletteDialog);

export type PaletteKeys = Pick<KeyboardActionsOptions, 'actionsOrchestrator'>;

/** The button in the bar, the shortcut, and the dialog that both open. */
export const CommandSearchPalette = observer(function CommandSearchPalette({
  store,
  actionsOrchestrator,
}: PaletteKeys & { store: CommandPaletteStore }) {
  const { state, executableActions: actions } = store;
  const title = useMessages()(words.commandSearchTitle);
  const isOpen = state.getIsOpen();
  const triggerRef = useRef<HTMLDivElement>(null);
  const opener = useRef<Element | null>(null);
  const isDismissed = useRef(false);
  const isByKey = useRef(false);

  useEffect(() => {
    const handleKey = (event: KeyboardEvent) => {
      if (!isPaletteShortcut(event, isMacPlatform()) || !state.getIsAvailable()) return;
      event.preventDefault();
      if (event.repeat || state.getIsOpen()) return;
      opener.current = document.activeElement;
      actions.open.execute();
    };
    document.addEventListener('keydown', handleKey);
    return () => document.removeEventListener('keydown', handleKey);
  }, [state, actions]);

  // Only now: while the dialog is there, the page can't take the focus.
  useEffect(() => {
    if (isOpen) return;
    if (!isDismissed.current) {
      // A command was chosen, and nearly all of them open a panel.
      if (isByKey.current) focusSideColumn();
      return;
    }
    isDismissed.current = false;
    const { current } = opener;
    const isThere = current instanceof HTMLElement && current.isConnected && current !== document.body;
    (isThere ? current : triggerRef.current?.querySelector('button'))?.focus();
  }, [isOpen]);

  const open = () => {
    opener.current = null;
    actions.open.execute();
  };
  const dismiss = () => {
    isDismissed.current = true;
    actions.close.execute();
  };

  // The dialog has keys of its own, but only while the focus is in it: a click on a toast takes that away.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEscapeButton: isOpen ? dismiss : undefined,
  });

  if (!state.getIsAvailable()) return null;
  return (
    <div
      ref={triggerRef}
      style={{ display: 'contents' }}
      onKeyDownCapture={() => (isByKey.current = true)}
      onMouseDownCapture={({ nativeEvent }) => (isByKey.current = !isByMouse(nativeEvent))}
    >
      <NavIconButton
        icon="function_catalog"
        label={title}
        title={`${title} (${isMacPlatform() ? '⌘K' : 'Ctrl+K'})`}
        onClick={open}
      />
      {isOpen && <PaletteDialog store={store} onDismiss={dismiss} />}
    </div>
  );
});
