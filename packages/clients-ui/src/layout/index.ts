export { AppFrame, type AppFrameProps } from './AppFrame/AppFrame';
export { Divider, type DividerProps, VerticalDivider, type VerticalDividerProps } from './Divider/Divider';
export { DragPanel, type DragPanelEdge, type DragPanelProps } from './DragPanel/DragPanel';
export { FloatContent, type FloatContentProps } from './FloatContent/FloatContent';
export {
  FlyingAnimation,
  type FlyingAnimationProps,
  LayoutAnimationFrame,
  ReactionContainer,
} from './FlyingAnimation/FlyingAnimation';
export { FrameContainer, type FrameContainerProps } from './FrameContainer/FrameContainer';
export { FullWindow, type FullWindowProps } from './FullWindow/FullWindow';
export { GrowAnimation, type GrowAnimationProps } from './GrowAnimation/GrowAnimation';
export { Layout, type LayoutProps } from './Layout/Layout';
export {
  FooterWorkspaceGrid,
  FooterWorkspaceGridItem,
  type FooterWorkspaceGridItemProps,
  LayoutContent,
  type LayoutContentProps,
  LayoutTabHeader,
} from './LayoutContent/LayoutContent';
export {
  LayoutGrid,
  LayoutGridCell,
  type LayoutGridCellProps,
  LayoutGridInner,
  type LayoutGridInnerProps,
} from './LayoutGrid/LayoutGrid';
export {
  ResponsiveGrid,
  ResponsiveGridCell,
  type ResponsiveGridCellProps,
  type ResponsiveGridProps,
} from './LayoutGrid/ResponsiveGrid';
export { LayoutMediaArea, type LayoutMediaAreaProps } from './LayoutMediaArea/LayoutMediaArea';
export { LayoutMediaPanel, type LayoutMediaPanelProps } from './LayoutMediaArea/LayoutMediaPanel';
export { getMediaPanelSize, type MediaAreaPlacement } from './LayoutMediaArea/mediaPanelSize';
export { ResizePanel, type ResizePanelProps, type ResizePanelSizes } from './ResizePanel/ResizePanel';
export { Underline, type UnderlineOrientation, type UnderlineProps } from './Underline/Underline';
export { StickyContainer, ZIndexLayer, type ZIndexLayerProps } from './ZIndexLayer/ZIndexLayer';
