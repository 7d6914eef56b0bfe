/*
 * Edits the link of the selected elements in a single text field. The text is local until Save or
 * Enter hands it to `linkSelection`; closing the dialog in another way discards it.
 */
import { Button } from '@pelora/clients-ui';
import { type KeyboardEvent, useState } from 'react';

import { useEditor, useTexts } from '../context';
import { linkSelection } from '../model/commands';
import { Dialog, dialog } from './Dialog';

export function LinkDialog({ onClose }: { onClose: () => void }) {
  const { board } = useEditor();
  const text = useTexts();
  // Read once on opening, so a change to the selection meanwhile does not alter the field or the
  // Remove button. With several elements the first one that has a link supplies it; none gives an
  // empty string.
  const [present] = useState(() => board.selected.find(({ link }) => typeof link === 'string')?.link ?? '');
  const [address, setAddress] = useState(present);

  // Remove comes through here as well, with an empty string as the link.
  const save = (link: string) => {
    linkSelection(board, link);
    onClose();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    // Or the key would press the button that gets the focus back.
    event.preventDefault();
    save(address);
  };

  return (
    <Dialog
      title={text('link.title')}
      actions={
        <>
          {present && <Button onClick={() => save('')}>{text('buttons.remove')}</Button>}
          <Button raised onClick={() => save(address)}>
            {text('buttons.save')}
          </Button>
        </>
      }
      onClose={onClose}
    >
      <input
        type="text"
        className={dialog.element('field')}
        aria-label={text('link.address')}
        autoComplete="off"
        placeholder="https://"
        spellCheck={false}
        value={address}
        onChange={(event) => setAddress(event.currentTarget.value)}
        onKeyDown={onKeyDown}
      />
    </Dialog>
  );
}
