/*
 * Covers both places where a video file appears: the video tab of the dialog and the panel of a
 * file being shared. The tab offers a file chooser until the view model has a source url, then a
 * player. The player elements are handed to the view model through a ref, so playback is driven
 * from there.
 */
import { CircularProgress, FileUpload, IconButton, MediaPlayerHost } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import type { ShareViewProps } from './ShareContentPresenter';

const FileChooser = observer(function FileChooser(view: ShareViewProps) {
  const formatMessage = useMessages();
  const { selectVideoSource, refuseVideoSource, clearVideoSource } = view.getActions();
  const extensions = view.getAllowedFileExtensions();
  // An accepted file is selected and any refusal is left unmentioned. With none accepted the old
  // source is cleared first, and then the first refused file, if there is one, is reported: one
  // refused file gives `clearVideoSource`, then `refuseVideoSource`.
  const take = (files: readonly File[], [refused]: readonly { file: File }[]) => {
    if (files.length > 0) selectVideoSource(files);
    else clearVideoSource();
    if (files.length === 0 && refused) refuseVideoSource(refused.file);
  };
  return (
    <FileUpload
      // An ".mkv" often comes without a type, so the extensions count too. "video/*" would let every kind of video in.
      accept={{ 'video/mp4': extensions }}
      multiple={false}
      browseFilesActionText={formatMessage(texts.browseFiles)}
      allowedExtensionsText={formatMessage(texts.fileExtensions, { extensions: extensions.join(', ') })}
      onDrop={take}
    />
  );
});

export const ShareVideoContent = observer(function ShareVideoContent(view: ShareViewProps) {
  const formatMessage = useMessages();
  const { attachVideoPlayer, clearVideoSource } = view.getActions();
  const url = view.getVideoSourceUrl();
  if (!url) return <FileChooser {...view} />;
  // The url is the key, so another file gets a new player host and the ref is attached anew.
  return (
    <div className="share-dialog__picture">
      <MediaPlayerHost key={url} ref={attachVideoPlayer} />
      {view.hasVideoSourceLoading() && <CircularProgress active backdrop alignment="center" />}
      {view.hasVisibleResetSource() && (
        <div className="share-dialog__reset">
          <IconButton icon="undo" color="light" title={formatMessage(texts.cancelChoice)} onClick={clearVideoSource} />
        </div>
      )}
    </div>
  );
});

/**
 * The host has no key here, so it stays mounted while the panel does.
 */
export const SharedFilePanelContent = observer(function SharedFilePanelContent(view: ShareViewProps) {
  return (
    <div className="shared-file">
      <MediaPlayerHost ref={view.getActions().attachVideoPlayer} />
      {view.hasLoading() && <CircularProgress active backdrop alignment="center" />}
    </div>
  );
});
