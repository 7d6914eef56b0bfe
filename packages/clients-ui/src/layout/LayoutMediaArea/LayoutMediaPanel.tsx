/*
 * Connects a media area's placement to a resizable panel. The placement picks the edge to drag,
 * the limits and the direction of the toggle. A size chosen by dragging comes back through the
 * change callbacks, is kept here and goes into the next calculation.
 */
import { type ReactNode, useContext, useState } from 'react';

import { Icon } from '../../icons/Icon/Icon';
import { ResizePanel } from '../ResizePanel/ResizePanel';
import { Underline } from '../Underline/Underline';
import { MediaAreaPlacementContext } from './LayoutMediaArea';
import { getMediaPanelSize } from './mediaPanelSize';

export type LayoutMediaPanelProps = {
  children?: ReactNode;
  isHidden?: boolean;
  /** Without it the panel can't be folded away. */
  toggle?: { onClick: () => void; title: string; testid?: string };
};

function getToggleIcon(isRight: boolean, isHidden: boolean): string {
  // The arrow shows where the panel will go: a visible one on the right points right, a hidden one
  // left.
  if (isRight) return isHidden ? 'chevron_left' : 'chevron_right';
  return isHidden ? 'expand_less' : 'expand_more';
}

/** The panel of a `LayoutMediaArea`. It remembers the size that the user gave it on either side. */
export function LayoutMediaPanel({ children, isHidden = false, toggle }: LayoutMediaPanelProps) {
  // Undefined until the area is measured, and then treated like a panel below.
  const placement = useContext(MediaAreaPlacementContext);
  const isRight = placement?.isRight === true;
  // Two states, so a drag on one side leaves the size for the other alone.
  const [width, setWidth] = useState<number>();
  const [height, setHeight] = useState<number>();

  return (
    <ResizePanel
      {...getMediaPanelSize(placement, width, height)}
      resizeEdge={isRight ? 'left' : 'top'}
      isHidden={isHidden}
      edgeControls={
        toggle && (
          <Underline orientation={isRight ? 'vertical' : 'horizontal'} testid={toggle.testid} onClick={toggle.onClick}>
            <Icon icon={getToggleIcon(isRight, isHidden)} size="lessened" title={toggle.title} />
          </Underline>
        )
      }
      onChangeWidth={setWidth}
      onChangeHeight={setHeight}
    >
      {children}
    </ResizePanel>
  );
}
