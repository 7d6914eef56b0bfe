/*
 * Keeps a VolumeLayout in the page and, on a change of volume, makes it opaque while its icon
 * grows and fades for half a second. The effect writes to the element's style directly, so a flash
 * needs no further render.
 */
import { useRef } from 'react';

import { useUpdateEffect } from '../../helpers/state';
import { VOLUME_ICON_CLASS, VolumeLayout, type VolumeLayoutProps } from './VolumeLayout';

export type VolumeFlashProps = Pick<VolumeLayoutProps, 'volume' | 'volumeDown'>;

/** Shows the volume for a moment, whenever it changes. */
export function VolumeFlash({ volume, volumeDown }: VolumeFlashProps) {
  const layoutRef = useRef<HTMLDivElement>(null);

  useUpdateEffect(() => {
    const layout = layoutRef.current!;
    const hide = () => (layout.style.opacity = '0');
    // With reduced motion the icon fades without growing.
    const scale = matchMedia('(prefers-reduced-motion: reduce)').matches ? 1 : 2;
    layout.style.opacity = '1';
    const animation = layout.querySelector(`.${VOLUME_ICON_CLASS}`)!.animate(
      [
        { transform: 'scale(1)', opacity: 1 },
        { transform: `scale(${scale})`, opacity: 0 },
      ],
      { duration: 500, fill: 'forwards' },
    );
    const listeners = new AbortController();
    animation.addEventListener('finish', hide, listeners);
    animation.addEventListener('cancel', hide, listeners);
    return () => {
      // The listeners go first, since the cancel event comes later and would hide the next flash.
      listeners.abort();
      animation.cancel();
      hide();
    };
  }, [volume]);

  return <VolumeLayout ref={layoutRef} fixed volume={volume} volumeDown={volumeDown} />;
}
