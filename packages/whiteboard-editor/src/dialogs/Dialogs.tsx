/*
 * Turns the editor's state into open dialogs. `passing.dialog` holds one name, so the four
 * ordinary dialogs exclude each other. A question and an error have fields of their own and can
 * appear together with any of them; closing each one resets or answers its own field.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { useEditor } from '../context';
import { ExportDialog } from './ExportDialog';
import { LibraryDialog } from './LibraryDialog';
import { LinkDialog } from './LinkDialog';
import { EditorErrorDialog, QuestionDialog } from './messages';
import { StatsDialog } from './StatsDialog';

export const Dialogs = observer(function Dialogs({ customStats }: { customStats: ReactNode }) {
  const editor = useEditor();
  const { board } = editor;
  const { dialog, question } = editor.passing;
  const { errorMessage } = board.state;
  const close = () => editor.show({ dialog: undefined });
  return (
    <>
      {dialog === 'library' && <LibraryDialog onClose={close} />}
      {dialog === 'export' && <ExportDialog onClose={close} />}
      {dialog === 'link' && <LinkDialog onClose={close} />}
      {dialog === 'stats' && <StatsDialog onClose={close}>{customStats}</StatsDialog>}
      {question && <QuestionDialog question={question} onAnswer={question.answer} />}
      {errorMessage && (
        <EditorErrorDialog message={errorMessage} onClose={() => board.setState({ errorMessage: null })} />
      )}
    </>
  );
});
