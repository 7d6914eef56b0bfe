import './ResizePanel.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useRef } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';
import type { DragPanelEdge } from '../DragPanel/DragPanel';
import { ResizePanelSizer } from './ResizePanelSizer';

/** All in pixels. With `height` or `width` the owner decides the size; otherwise the panel keeps it. */
export type ResizePanelSizes = {
  height?: number;
  initialHeight?: number;
  minHeight?: number;
  maxHeight?: number;
  width?: number;
  initialWidth?: number;
  minWidth?: number;
  maxWidth?: number;
};

export type ResizePanelProps = ResizePanelSizes & {
  children?: ReactNode;
  /** "left" changes the width, any other the height, by the top edge. */
  resizeEdge?: DragPanelEdge;
  isHidden?: boolean;
  /** Stand on the edge, and can be dragged in place of a handle. They stay while the panel is hidden. */
  edgeControls?: ReactNode;
  onChangeHeight?: (height: number) => void;
  onChangeWidth?: (width: number) => void;
};

type ModifierProps = { isHidden: boolean; isControlsAvailable: boolean; resizeEdge: DragPanelEdge };

const block = createBlock('resize-panel');
const getModifiers = resolveGetBemMods<ModifierProps>({
  settings: ['isHidden', 'isControlsAvailable'],
  values: ['resizeEdge'],
});

/** A box that the user can make larger and smaller. */
export function ResizePanel({
  children,
  resizeEdge = 'top',
  isHidden = false,
  edgeControls,
  height,
  initialHeight = 340,
  minHeight = 340,
  maxHeight = 500,
  onChangeHeight,
  width,
  initialWidth = 296,
  minWidth = 296,
  maxWidth = 500,
  onChangeWidth,
}: ResizePanelProps) {
  const contentRef = useRef<HTMLDivElement>(null);
  const size =
    resizeEdge === 'left'
      ? { value: width, initialValue: initialWidth, minValue: minWidth, maxValue: maxWidth, onChange: onChangeWidth }
      : {
          value: height,
          initialValue: initialHeight,
          minValue: minHeight,
          maxValue: maxHeight,
          onChange: onChangeHeight,
        };
  return (
    <div className={block(getModifiers({ isHidden, isControlsAvailable: hasContent(edgeControls), resizeEdge }))}>
      <div className={block.element('viewport')}>
        <div ref={contentRef} className={block.element('content')} inert={isHidden}>
          {children}
        </div>
      </div>
      <ResizePanelSizer
        key={resizeEdge}
        edge={resizeEdge}
        size={size}
        contentRef={contentRef}
        edgeControls={edgeControls}
        isHidden={isHidden}
      />
    </div>
  );
}
