/*
 * Shows the library's items as previews that can be inserted or removed, and adds the current
 * selection as a new item. Keeping needs a selection and passes the board's files along with the
 * elements. Inserting is blocked while the board is loading.
 */
import { Button, IconButton } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';

import { useEditor, useTexts } from '../context';
import { getStackedSelection, insertElements } from '../model/commands';
import { Dialog, dialog } from './Dialog';
import { Preview } from './Preview';

export const LibraryDialog = observer(function LibraryDialog({ onClose }: { onClose: () => void }) {
  const { board, view, library } = useEditor();
  const text = useTexts();
  const list = useRef<HTMLUListElement>(null);

  // The focus has to move while the list is still there to start the search from. If it were lost
  // to the page, the dialog's key handler would no longer receive Tab or Escape. The box is found
  // by its role, so this relies on the dialog not being an alert.
  const remove = (id: string) => {
    // The focused button goes with its item.
    list.current?.closest<HTMLElement>('[role="dialog"]')?.focus();
    // Not awaited; the observed `library.items` brings the list up to date.
    void library.remove(id);
  };

  return (
    <Dialog
      title={text('library.title')}
      actions={
        <Button
          raised
          icon="add"
          disabled={board.selected.length === 0}
          onClick={() => void library.keep(getStackedSelection(board), board.files)}
        >
          {text('library.keep')}
        </Button>
      }
      onClose={onClose}
    >
      {library.items.length === 0 ? (
        <p className={dialog.element('text')}>{text('library.empty')}</p>
      ) : (
        <ul ref={list} className={dialog.element('items')}>
          {library.items.map((item, index) => (
            <li key={item.id} className={dialog.element('item')}>
              <button
                type="button"
                className={dialog.element('insert')}
                aria-label={text('library.insert', { number: index + 1 })}
                disabled={board.state.isLoading}
                onClick={() => {
                  // Inserts around the middle of the current view, so the user sees the result
                  // once the dialog has closed.
                  insertElements(board, item, view.center);
                  onClose();
                }}
              >
                <Preview elements={item.elements} files={item.files} />
              </button>
              <span className={dialog.element('remove')}>
                <IconButton
                  icon="delete_outline"
                  size="small"
                  title={text('library.remove', { number: index + 1 })}
                  blurAfterClick={false}
                  onClick={() => remove(item.id)}
                />
              </span>
            </li>
          ))}
        </ul>
      )}
    </Dialog>
  );
});
