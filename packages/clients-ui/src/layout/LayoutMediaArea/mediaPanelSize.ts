import type { ResizePanelSizes } from '../ResizePanel/ResizePanel';

/** Where the panel of a media area stands. */
export type MediaAreaPlacement = {
  /** Beside the workspace, not below it. */
  isRight: boolean;
  /** The extent that the panel shares with the workspace, in pixels. */
  availableSize: number;
  /** The side to which the panel has moved last. */
  enterFrom?: 'right' | 'bottom';
};

const MIN_HEIGHT = 160;

/** The limits of a media panel in its area, and its size: the one that the user chose or, at first, a share. */
export function getMediaPanelSize(
  placement: MediaAreaPlacement | undefined,
  width: number | undefined,
  height: number | undefined,
): ResizePanelSizes {
  if (!placement) return { initialHeight: height };
  const share = (percent: number) => (placement.availableSize * percent) / 100;
  if (placement.isRight) return { width: width ?? share(25), maxWidth: share(40) };
  return { height: height ?? share(35), minHeight: Math.min(MIN_HEIGHT, share(35)), maxHeight: share(50) };
}
