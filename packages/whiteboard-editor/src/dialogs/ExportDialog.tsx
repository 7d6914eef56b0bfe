/*
 * Lets the user save the board as a picture or a data file, or share it by link. The owner's
 * callbacks do the saving and sharing, and a button is offered only if its callback exists.
 * Picture and preview use the settled elements, while the data file and the link use
 * `editor.scene`. The progress of sharing lives in this component and is lost when the dialog
 * closes.
 */
import { Button, Checkbox, CircularProgress } from '@pelora/clients-ui';
import { copyToClipboard } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { exportToPng } from '../canvas/exportToPng';
import { useEditor, useTexts } from '../context';
import { serializeScene } from '../scene/serialize';
import { Dialog, dialog } from './Dialog';
import { Preview } from './Preview';

/**
 * Each update replaces the whole object, so waiting, address and failure exclude each other. An
 * empty object means that nothing has been shared yet.
 */
type Sharing = { isWaiting?: boolean; address?: string; failure?: string };

export const ExportDialog = observer(function ExportDialog({ onClose }: { onClose: () => void }) {
  const editor = useEditor();
  const text = useTexts();
  const [sharing, setSharing] = useState<Sharing>({});
  const { board } = editor;
  const { onSaveFile, onExportToLink } = editor.props;

  // A lone draft is not settled, so it counts as an empty board here. Returning early also keeps
  // `Preview` from having to find the bounds of nothing.
  if (board.settled.length === 0) {
    return (
      <Dialog title={text('export.title')} onClose={onClose}>
        <p className={dialog.element('text')}>{text('alerts.cannotExportEmptyCanvas')}</p>
      </Dialog>
    );
  }

  // The first ten characters of the ISO string are year, month and day in UTC, so around midnight
  // the name may differ from the local date.
  const save = (body: Blob, extension: string) =>
    onSaveFile?.({
      body,
      type: body.type,
      fileName: `whiteboard-${new Date().toISOString().slice(0, 10)}.${extension}`,
    });
  const savePicture = () => {
    // The state is copied at the click, so a later change of theme or background does not reach a
    // picture in the making. The final `catch` covers both drawing and saving.
    exportToPng(board.settled, { ...board.state }, board.files)
      .then((picture) => save(picture, 'png'))
      .catch((error: unknown) => editor.fail('errors.export', error));
  };
  const saveScene = () => save(new Blob([serializeScene(...editor.scene)], { type: 'application/json' }), 'json');

  const share = async () => {
    // Ignores further clicks while a request is running, since the button itself stays enabled.
    if (sharing.isWaiting) return;
    // Also removes the address or failure of an earlier attempt.
    setSharing({ isWaiting: true });
    try {
      // An owner that returns no address leaves the field undefined, and the dialog goes back to
      // its initial look.
      setSharing({ address: await onExportToLink?.(...editor.scene) });
    } catch (error) {
      // Something thrown that is no `Error` has no dependable message, so a general text takes its
      // place.
      const { name, message } = error instanceof Error ? error : new Error(text('errors.export'));
      // An abort is treated as a cancelled request and not as a failure: it clears the state
      // without a message.
      setSharing(name === 'AbortError' ? {} : { failure: message });
    }
  };
  const copy = (address: string) => {
    copyToClipboard(address)
      .then(() => editor.handle.showToast(text('toast.copyToClipboard')))
      .catch((error: unknown) => editor.fail('errors.export', error));
  };

  const { address, failure, isWaiting } = sharing;
  return (
    <Dialog
      title={text('export.title')}
      actions={
        <>
          {onExportToLink && (
            <Button outlined onClick={() => void share()}>
              {text('export.link')}
            </Button>
          )}
          {onSaveFile && (
            <>
              <Button outlined onClick={saveScene}>
                {text('export.file')}
              </Button>
              <Button raised onClick={savePicture}>
                {text('export.png')}
              </Button>
            </>
          )}
        </>
      }
      onClose={onClose}
    >
      <Preview elements={board.settled} files={board.files} isTransparent={!board.state.exportBackground} />
      <div className={dialog.element('row')}>
        <Checkbox
          label={text('export.background')}
          size="compact"
          checked={board.state.exportBackground}
          onChange={(exportBackground) => board.setState({ exportBackground })}
        />
      </div>
      {isWaiting && <CircularProgress active alignment="center" />}
      {failure && (
        <p className={dialog.element('text', { failure: true })} role="alert">
          {failure}
        </p>
      )}
      {address && (
        <div className={dialog.element('row')}>
          <input
            className={dialog.element('field')}
            aria-label={text('export.link')}
            value={address}
            readOnly
            onFocus={(event) => event.currentTarget.select()}
          />
          <Button icon="content_copy" onClick={() => copy(address)}>
            {text('buttons.copy')}
          </Button>
        </div>
      )}
    </Dialog>
  );
});
