import type { MenuItem, ShellPlatform, ShellWindow } from '@pelora/desktop';

import { messagesDescriptors } from '@pelora/translations';

import { createEditItems, type MenuTranslations } from './createMenuItems';

interface Parameters {
  platform: Pick<ShellPlatform, 'capabilities'>;
  window: ShellWindow;
  formatMessage: MenuTranslations['formatMessage'];
  /** Asks the page, which may ask the user. */
  quitAppRequested: () => void;
}

/** Gives the page a menu of its own, in the language of this moment. To be called before the page loads. */
export function createContextMenu({
  platform: { capabilities },
  window: { page },
  formatMessage,
  quitAppRequested,
}: Parameters): () => void {
  if (!capabilities.contextMenu) return () => {};
  const { cut, copy, paste, selectAll } = createEditItems(formatMessage);
  const quit = { label: formatMessage(messagesDescriptors.quit), click: quitAppRequested };
  return page.on('context-menu', ({ x, y, isEditable, selectionText, canCut, canCopy, canPaste, canSelectAll }) => {
    const hasSelection = selectionText !== '';
    const menu: MenuItem[] = [
      { ...copy, enabled: canCopy && hasSelection },
      { type: 'separator' },
      { ...selectAll, enabled: canSelectAll },
    ];
    if (isEditable) {
      menu.unshift({ ...cut, enabled: canCut && hasSelection });
      menu.splice(2, 0, { ...paste, enabled: canPaste });
    } else if (!capabilities.menuBar && !capabilities.hiddenWindows) {
      // Neither a menu bar nor a tray offers it.
      menu.push({ type: 'separator' }, quit);
    }
    page.showMenu(menu, { x, y });
  });
}
