/*
 * Defines the two alerts of the editor, one that informs and one that asks. Both build on `Dialog`
 * and keep no state; their owner removes them after the callback.
 */
import { Button } from '@pelora/clients-ui';

import { useTexts } from '../context';
import type { Question } from '../port';
import { Dialog, dialog } from './Dialog';

/** For an owner's errors too: put it among the editor's children. */
export function EditorErrorDialog({ message, onClose }: { message: string; onClose: () => void }) {
  const text = useTexts();
  return (
    <Dialog title={text('errors.title')} isAlert onClose={onClose}>
      <p className={dialog.element('text')}>{message}</p>
    </Dialog>
  );
}

/**
 * Only the action button answers true. Cancel, the close button, the backdrop and Escape all
 * answer false, so the question does not stay open without an answer.
 */
export function QuestionDialog({
  question,
  onAnswer,
}: {
  question: Question;
  onAnswer: (isConfirmed: boolean) => void;
}) {
  const text = useTexts();
  return (
    <Dialog
      title={question.title}
      isAlert
      actions={
        <>
          <Button onClick={() => onAnswer(false)}>{text('buttons.cancel')}</Button>
          <Button raised color="red" onClick={() => onAnswer(true)}>
            {question.actionLabel}
          </Button>
        </>
      }
      onClose={() => onAnswer(false)}
    >
      <p className={dialog.element('text')}>{question.description}</p>
    </Dialog>
  );
}
