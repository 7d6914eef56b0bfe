/*
 * Reports the number of elements, the size of the selection and the extent of the drawing,
 * followed by whatever figures the owner supplies as children. An element still being drawn is not
 * in the count or the extent.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { useEditor, useTexts } from '../context';
import { unite } from '../scene/geometry';
import { Dialog, dialog } from './Dialog';

type StatsDialogProps = { children: ReactNode; onClose: () => void };

export const StatsDialog = observer(function StatsDialog({ children, onClose }: StatsDialogProps) {
  const { settled, selected } = useEditor().board;
  const text = useTexts();
  // An empty board has no bounds to unite and is shown as 0 × 0.
  const { width, height } = settled.length > 0 ? unite(settled) : { width: 0, height: 0 };
  return (
    <Dialog title={text('stats.title')} onClose={onClose}>
      <div className={dialog.element('figures')}>
        <dl>
          <dt>{text('stats.elements')}</dt>
          <dd>{settled.length}</dd>
          <dt>{text('stats.selected')}</dt>
          <dd>{selected.length}</dd>
          <dt>{text('stats.size')}</dt>
          <dd>{`${Math.round(width)} × ${Math.round(height)}`}</dd>
        </dl>
        {children}
      </div>
    </Dialog>
  );
});
