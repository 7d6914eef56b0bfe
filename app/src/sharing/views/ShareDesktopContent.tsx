/*
 * Fills the desktop tab of the share dialog. Without a capture stream it lists screens and windows
 * as radio tiles, and choosing one goes straight to the store's action. Once a stream exists, its
 * preview with a picture-in-picture button takes the place of the list.
 */
import {
  CircularProgress,
  LoaderWrapper,
  MediaPictureInPicture,
  ResponsiveGrid,
  ResponsiveGridCell,
} from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useActivatePip } from '../../in-call';
import { PipToggleButton, useMessages } from '../../shared';
import type { ShareViewProps } from './ShareContentPresenter';
import { ShareSourceTile } from './ShareSourceTile';

const log = createDebugLogger('ScreenContent Media');

/** A host that can't list the real sources has one entry for each kind, which leads to the browser's own picker. */
const PICKER_ENTRIES = new Map<string, { text: MessageDescriptor; icon: string }>([
  ['screen', { text: texts.entireScreenSource, icon: 'desktop_windows' }],
  ['window', { text: texts.windowSource, icon: 'web_asset' }],
]);

/**
 * The selected id is read once here and compared in each tile, so the tiles hold no selection of
 * their own.
 */
const ShareDesktopSourceList = observer(function ShareDesktopSourceList(view: ShareViewProps) {
  const formatMessage = useMessages();
  // Screens come before windows; within each kind the order of the view model stays.
  const sources = [...view.getDesktopSources('screen'), ...view.getDesktopSources('window')];
  const selectedId = view.getSelectedDesktopSourceId();
  return (
    <LoaderWrapper>
      {view.hasLoadingSources() && <CircularProgress active backdrop alignment="center" />}
      <div className="share-dialog__tiles" role="radiogroup" aria-label={formatMessage(texts.screensAndWindows)}>
        <ResponsiveGrid hasIndent={false}>
          {sources.map(({ id, name, thumbnailDataURL }) => {
            // The id "screen" finds an entry, so the tile gets the translated text and the
            // "desktop_windows" icon. An id that is not in the map gives undefined: the source's
            // own name is the label, and the crossed-out desktop icon is left for a source without
            // a thumbnail.
            const entry = PICKER_ENTRIES.get(id);
            return (
              <ResponsiveGridCell key={id} span={3} spanTablet={2} spanPhone={2}>
                <ShareSourceTile
                  id={id}
                  label={entry ? formatMessage(entry.text) : name}
                  thumbnail={thumbnailDataURL}
                  icon={entry?.icon ?? 'desktop_access_disabled'}
                  nameRadio="nameRadio"
                  selectedId={selectedId}
                  onSelect={view.getActions().selectDesktopSource}
                />
              </ResponsiveGridCell>
            );
          })}
        </ResponsiveGrid>
      </div>
    </LoaderWrapper>
  );
});

/**
 * Takes the stream as a prop that is already known to exist, so nothing here has to handle its
 * absence.
 */
const CapturePreview = observer(function CapturePreview({ stream, ...view }: ShareViewProps & { stream: MediaStream }) {
  const formatMessage = useMessages();
  const activate = useActivatePip({ requestPictureInPicture: view.getActions().requestPictureInPicture });
  const titles = {
    titleActivate: formatMessage(texts.activatePIP),
    titleDeactivate: formatMessage(texts.deactivatePIP),
  };
  // Muted, so that captured sound is not played back by the preview on the machine it is taken
  // from. Errors of the media element go to the debug logger and are not shown to the user.
  return (
    <div className="share-dialog__picture">
      <MediaPictureInPicture
        muted
        transparent
        mediaStream={stream}
        isEnabledPip={view.hasAvailablePictureInPicture()}
        activate={activate}
        errorHandle={log}
        pipMessage={formatMessage(texts.pictureInPicturePlayback)}
        renderPIP={(toggle) => <PipToggleButton {...toggle} {...titles} />}
      />
    </div>
  );
});

/**
 * Reading the stream inside an observer is what swaps list and preview when capture starts or
 * ends.
 */
export const ShareDesktopContent = observer(function ShareDesktopContent(view: ShareViewProps) {
  const stream = view.getCaptureStream();
  return stream ? <CapturePreview {...view} stream={stream} /> : <ShareDesktopSourceList {...view} />;
});
