import type { MenuItem, ShellPlatform, ShellWindow } from '@pelora/desktop';

import { createEditItems, type MenuTranslations } from './createMenuItems';

interface Parameters {
  platform: Pick<ShellPlatform, 'capabilities'>;
  window: ShellWindow;
  formatMessage: MenuTranslations['formatMessage'];
}

/** Gives the page a menu of its own, in the language of this moment. To be called before the page loads. */
export function createContextMenu({ platform, window: { page }, formatMessage }: Parameters): () => void {
  if (!platform.capabilities.contextMenu) return () => {};
  const { cut, copy, paste, selectAll } = createEditItems(formatMessage);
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
    }
    page.showMenu(menu, { x, y });
  });
}
