/*
 * Controls the zoom and the history in one bar. Zooming goes through `view`, undo and redo through
 * `board`, and the history's flags disable a button when there is no step to take.
 */
import { observer } from 'mobx-react-lite';

import { useEditor, useTexts } from '../context';
import { ZOOM_STEP } from '../model/View';
import { Bar, bar, BarButton, Separator } from './Bar';

export const ViewBar = observer(function ViewBar() {
  const { board, view } = useEditor();
  const text = useTexts();
  const { history } = board;
  // Rounded for display only: a zoom of 0.667 reads as 67%, while the buttons multiply the exact
  // value. One step out uses the reciprocal of one step in.
  const zoom = `${Math.round(board.state.zoom * 100)}%`;
  return (
    <Bar label={text('view.title')}>
      <BarButton icon="remove" title={text('view.zoomOut')} onClick={() => view.zoomBy(1 / ZOOM_STEP)} />
      <BarButton
        content={<span className={bar.element('zoom')}>{zoom}</span>}
        title={`${zoom} – ${text('view.resetZoom')}`}
        onClick={() => view.resetZoom()}
      />
      <BarButton icon="add" title={text('view.zoomIn')} onClick={() => view.zoomBy(ZOOM_STEP)} />
      <BarButton icon="crop_free" title={text('view.fit')} onClick={() => view.fitContent()} />
      <Separator />
      <BarButton icon="undo" title={text('history.undo')} disabled={!history.canUndo} onClick={() => board.undo()} />
      <BarButton icon="redo" title={text('history.redo')} disabled={!history.canRedo} onClick={() => board.redo()} />
    </Bar>
  );
});
