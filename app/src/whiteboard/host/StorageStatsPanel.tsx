import { formatSize } from '@pelora/whiteboard-editor';
import { observer } from 'mobx-react-lite';

import type { WhiteboardHost } from './WhiteboardHost';

export const StorageStatsPanel = observer(function StorageStatsPanel({ host }: { host: WhiteboardHost }) {
  const { text, flags } = host;
  return (
    <>
      <h3>{text('stats.storage')}</h3>
      <dl>
        <dt>{text('stats.scene')}</dt>
        <dd>{formatSize(flags.storageSizes.scene, 1)}</dd>
        <dt>{text('stats.total')}</dt>
        <dd>{formatSize(flags.storageSizes.total, 1)}</dd>
      </dl>
      <h3>{text('stats.version')}</h3>
      <div className="collaborative-whiteboard__version">{text('stats.versionNotAvailable')}</div>
    </>
  );
});
