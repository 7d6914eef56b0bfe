/*
 * Shows a panel dragged by its top edge, starting at 160 px with a minimum of 120, and one dragged
 * by its left edge from the default width.
 */
import { LayoutContent } from '../LayoutContent/LayoutContent';
import { ResizePanel } from './ResizePanel';

export const Edges = () => (
  <>
    <div style={{ width: 280, background: 'var(--ui-sys-color-surface)' }}>
      <ResizePanel minHeight={120} initialHeight={160}>
        <LayoutContent centered>By the top edge</LayoutContent>
      </ResizePanel>
    </div>
    <div style={{ height: 160, background: 'var(--ui-sys-color-surface)' }}>
      <ResizePanel resizeEdge="left">
        <LayoutContent centered>By the left edge</LayoutContent>
      </ResizePanel>
    </div>
  </>
);
