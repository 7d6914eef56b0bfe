import './DragPanel.css';

import { preventDefault, resolveGetBemMods } from '@pelora/utils';
import { type Ref, useEffect, useEffectEvent, useState } from 'react';

import { Fab } from '../../buttons/Fab/Fab';
import { createBlock } from '../../className';
import { useLabels } from '../../translations/labels';

export type DragPanelEdge = 'top' | 'left' | 'right';

export type DragPanelProps = {
  /** "vertical" changes the width, "horizontal" the height. */
  type?: 'vertical' | 'horizontal';
  /** The edge of the panel on which the handle lies. */
  resizeEdge?: DragPanelEdge;
  /** Whether the panel is enlarged, so that the button makes it small again. */
  direction?: boolean;
  setMaxSize?: () => void;
  setMinSize?: () => void;
  onResizeStart?: (event: MouseEvent) => void;
  /** Hears of each move of the mouse until `onResizeEnd`. */
  onResize?: (event: MouseEvent) => void;
  onResizeEnd?: () => void;
  /** Receives the handle. */
  forwardedRef?: Ref<HTMLDivElement>;
};

type ModifierProps = Pick<DragPanelProps, 'type' | 'resizeEdge'> & { isActive: boolean };

const block = createBlock('drag-panel');
const getModifiers = resolveGetBemMods<ModifierProps>({ settings: ['isActive'], values: ['type', 'resizeEdge'] });

function getButtonIcon(edge: DragPanelEdge, isEnlarged: boolean): string {
  if (edge === 'top') return isEnlarged ? 'expand_more' : 'expand_less';
  return (edge === 'left') === isEnlarged ? 'chevron_right' : 'chevron_left';
}

/** The handle by which a panel is resized. It only tells what the mouse does; the owner changes the size. */
export function DragPanel({
  type = 'vertical',
  resizeEdge = type === 'horizontal' ? 'top' : 'right',
  direction = false,
  setMaxSize,
  setMinSize,
  onResizeStart,
  onResize,
  onResizeEnd,
  forwardedRef,
}: DragPanelProps) {
  const labels = useLabels();
  const [isActive, setIsActive] = useState(false);
  const reportMove = useEffectEvent((event: MouseEvent) => onResize?.(event));
  const reportEnd = useEffectEvent(() => onResizeEnd?.());

  useEffect(() => {
    if (!isActive) return undefined;
    const onMove = (event: MouseEvent) => reportMove(event);
    const end = () => setIsActive(false);
    document.addEventListener('mousemove', onMove);
    document.addEventListener('mouseup', end);
    window.addEventListener('blur', end);
    return () => {
      document.removeEventListener('mousemove', onMove);
      document.removeEventListener('mouseup', end);
      window.removeEventListener('blur', end);
      reportEnd();
    };
  }, [isActive]);

  return (
    <div className={block(getModifiers({ isActive, type, resizeEdge }))}>
      <div
        ref={forwardedRef}
        className={block.element('handle')}
        onMouseDown={(event) => {
          preventDefault(event);
          onResizeStart?.(event.nativeEvent);
          setIsActive(true);
        }}
      >
        <div className={block.element('line')} />
        <div className={block.element('button')}>
          <Fab
            flat
            smallest
            color="blue"
            active={isActive}
            icon={getButtonIcon(resizeEdge, direction)}
            title={direction ? labels.shrinkPanel : labels.enlargePanel}
            onClick={() => (direction ? setMinSize?.() : setMaxSize?.())}
          />
        </div>
      </div>
    </div>
  );
}
