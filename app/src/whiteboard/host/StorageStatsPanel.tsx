/*
 * Shows the storage sizes the host has measured and the version of the build, and renders again
 * when the host's flags change.
 */
import { formatSize } from '@pelora/whiteboard-editor';
import { observer } from 'mobx-react-lite';

import type { WhiteboardHost } from './WhiteboardHost';

/** Its time to the minute, and the commit. */
const inTwoLines = (version: string) => `${version.slice(0, 16).replace('T', ' ')}\n${version.slice(21)}`;

export const StorageStatsPanel = observer(function StorageStatsPanel({ host }: { host: WhiteboardHost }) {
  const { text, flags } = host;
  // May be undefined or empty, and either leads to the text that says no version is available. The
  // button shows only characters 0 to 15 and those from 21 on, while a click copies the whole
  // string.
  const version = import.meta.env.VITE_WHITEBOARD_VERSION as string | undefined;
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
      <div className="collaborative-whiteboard__version">
        {version ? (
          <button type="button" title={text('stats.versionCopy')} onClick={() => host.copyVersion(version)}>
            {inTwoLines(version)}
          </button>
        ) : (
          text('stats.versionNotAvailable')
        )}
      </div>
    </>
  );
});
