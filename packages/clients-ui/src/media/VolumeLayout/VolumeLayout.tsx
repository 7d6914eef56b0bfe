import './VolumeLayout.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { Ref } from 'react';

import { createBlock } from '../../className';
import { Icon } from '../../icons/Icon/Icon';

export type VolumeLayoutProps = {
  /** In percent. */
  volume: number;
  /** It has just become quieter. */
  volumeDown?: boolean;
  shown?: boolean;
  /** In the middle of what it lies on. */
  fixed?: boolean;
  ref?: Ref<HTMLDivElement>;
};

const block = createBlock('volume-layout');
const getModifiers = resolveGetBemMods<VolumeLayoutProps>({ settings: ['shown', 'fixed'] });

export const VOLUME_ICON_CLASS = block.element('icon');

function getIcon({ volume, volumeDown }: VolumeLayoutProps): string {
  if (volume <= 0) return 'volume_off';
  return volumeDown ? 'volume_down' : 'volume_up';
}

/** Tells how loud it is. It stays in the page unseen, so screen readers leave it out. */
export function VolumeLayout(props: VolumeLayoutProps) {
  return (
    <div ref={props.ref} className={block(getModifiers(props))} aria-hidden>
      <div className={block.element('volume')}>{props.volume}%</div>
      <div className={VOLUME_ICON_CLASS}>
        <Icon icon={getIcon(props)} color="light" size="small" />
      </div>
    </div>
  );
}
