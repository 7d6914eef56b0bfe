import { Portal, PositioningOverlay, type PositioningOverlayProps } from '@pelora/clients-ui';

type DialogProps = Pick<PositioningOverlayProps, 'children' | 'active' | 'onClickBackdrop' | 'zIndexHighest'>;

/** Holds a `Modal` in the middle of the page, over a backdrop, for as long as it is mounted and not made inactive. */
export function Dialog(props: DialogProps) {
  return (
    <Portal>
      <PositioningOverlay active centered withBackdrop {...props} />
    </Portal>
  );
}
