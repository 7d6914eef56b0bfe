/*
 * Offers the commands for the selected elements: copy, restack, link and delete. The commands get
 * the whole board and not a list of elements, and the link button merely opens a dialog through
 * the editor's `show`.
 */
import { observer } from 'mobx-react-lite';

import { useEditor, useTexts } from '../context';
import { bringToFront, deleteSelection, duplicateSelection, sendToBack } from '../model/commands';
import { Bar, BarButton } from './Bar';

export const SelectionBar = observer(function SelectionBar() {
  const editor = useEditor();
  const { board } = editor;
  const text = useTexts();
  // Stands below the hooks, which React needs in the same order on every render, even when nothing
  // is selected.
  if (board.selected.length === 0) return null;
  return (
    <Bar label={text('selection.title')}>
      <BarButton icon="content_copy" title={text('selection.duplicate')} onClick={() => duplicateSelection(board)} />
      <BarButton icon="flip_to_front" title={text('selection.toFront')} onClick={() => bringToFront(board)} />
      <BarButton icon="flip_to_back" title={text('selection.toBack')} onClick={() => sendToBack(board)} />
      <BarButton icon="link" title={text('link.title')} onClick={() => editor.show({ dialog: 'link' })} />
      <BarButton icon="delete_outline" title={text('selection.delete')} onClick={() => deleteSelection(board)} />
    </Bar>
  );
});
