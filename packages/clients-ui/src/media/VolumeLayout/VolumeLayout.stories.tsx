/*
 * Shows the three icons; at 0 `volumeDown` makes no difference.
 */
import { VolumeLayout } from './VolumeLayout';

export const Volumes = () => (
  <>
    <VolumeLayout shown volume={100} />
    <VolumeLayout shown volume={40} volumeDown />
    <VolumeLayout shown volume={0} volumeDown />
  </>
);
