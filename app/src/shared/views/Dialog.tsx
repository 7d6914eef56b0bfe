import { Portal, PositioningOverlay, type PositioningOverlayProps } from '@pelora/clients-ui';

/** Holds a `Modal` in the middle of the page, over a backdrop, for as long as it is mounted. */
export function Dialog(props: Pick<PositioningOverlayProps, 'children' | 'onClickBackdrop' | 'zIndexHighest'>) {
  return (
    <Portal>
      <PositioningOverlay active centered withBackdrop {...props} />
    </Portal>
  );
}
