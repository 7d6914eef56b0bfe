/*
 * Binds one WhiteboardHost to the editor component. The editor's callbacks go to the host, and the
 * host's observable flags and theme come back as props. The first scene is passed as a promise,
 * which the host settles after `onHandle` has given it the editor.
 */
import { createTranslator, EditorBanner, EditorErrorDialog, WhiteboardEditor } from '@pelora/whiteboard-editor';
import { observer } from 'mobx-react-lite';
import { useEffect, useLayoutEffect, useState } from 'react';

import { saveFile } from '../../shared';
import { legacyLibrary, WhiteboardLibraryStore } from '../local/databases';
import type { CollaborativeWhiteboardProps } from './props';
import { StorageStatsPanel } from './StorageStatsPanel';
import { WhiteboardHost } from './WhiteboardHost';

export const WhiteboardEditorHost = observer(function WhiteboardEditorHost(props: CollaborativeWhiteboardProps) {
  // The state keeps one host for as long as this is mounted, whatever props follow. Another scene
  // gets its own host through the `key` that CollaborativeWhiteboard sets.
  const [host] = useState(() => new WhiteboardHost(props));
  // Has no dependency list, so the host gets the props of each committed render. At first they are
  // the ones it was made with, so no new token is seen.
  useLayoutEffect(() => host.setProps(props));
  // Ends after the editor's layout effect, in which it unloads.
  useEffect(() => () => void host.close(), [host]);

  const { isCollaborating, isOffline, errorMessage } = host.flags;
  return (
    <div className={`collaborative-whiteboard${isCollaborating ? ' is-collaborating' : ''}`}>
      <WhiteboardEditor
        autoFocus
        initialData={host.initialData.promise}
        isCollaborating={isCollaborating}
        isLaserPointerButton={props.isLaserPointerButton}
        langCode={props.langCode}
        theme={host.theme.shown}
        themeSetting={host.theme.setting}
        customStats={<StorageStatsPanel host={host} />}
        libraryStorage={WhiteboardLibraryStore}
        legacyLibraryStorage={legacyLibrary}
        onHandle={host.open}
        onChange={host.handleChange}
        onUnload={host.handleUnload}
        onPointerUpdate={host.handlePointerUpdate}
        onLinkOpen={host.handleLinkOpen}
        onExportToLink={host.exportToLink}
        onSaveFile={saveFile}
        onThemeChange={host.theme.choose}
      >
        {isCollaborating && isOffline && (
          <EditorBanner className="collab-offline-warning">
            {createTranslator(props.langCode)('alerts.collabOfflineWarning')}
          </EditorBanner>
        )}
        {errorMessage && <EditorErrorDialog message={errorMessage} onClose={() => host.showError(undefined)} />}
      </WhiteboardEditor>
    </div>
  );
});
